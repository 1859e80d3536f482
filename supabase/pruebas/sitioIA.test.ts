/*
 * Tests the path from a draft with files and answers to a published site, through the sitio-ia
 * function and the database procedures around it. A draft is filled by subir, started with
 * iniciar, taken through its stages with etapa, read back with leer and published with
 * sitio_ia_publicar. The tests share one database, one admin client and a small HTTP server that
 * plays the provider. Drafts and their usage are emptied before each test, but the published
 * content and the settings carry over from one test to the next. The last test puts a second
 * server in the place of the shared one while a provider is configured.
 */
import { randomUUID } from 'node:crypto'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { SupabaseClient } from '@supabase/supabase-js'
import sharp from 'sharp'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { ArchivoBorrador, PlanDeEtapas, SitioGenerado } from '../functions/_comun/BorradorIA.ts'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

/**
 * The helpers below read this variable and admin at the moment of the call, which is what lets the
 * last test swap both for a server of its own.
 */
let taqueria: Taqueria
let admin: SupabaseClient
/** What the provider answers to a question; it is asked only where a test sets it. */
let responder: ((pregunta: string) => object | null) | undefined
/**
 * Plays a chat completion service. The answer is encoded twice, because the content of a message
 * is itself JSON in a string. Without a responder, or when it returns null, the status is 503,
 * which is how a test makes the provider fail.
 */
const proveedor = createServer(async (peticion, respuesta) => {
  let cuerpo = ''
  for await (const trozo of peticion) cuerpo += trozo
  const dicho = responder?.(cuerpo)
  respuesta.statusCode = dicho ? 200 : 503
  respuesta.end(JSON.stringify({ choices: [{ message: { content: JSON.stringify(dicho) } }] }))
})

beforeAll(async () => {
  // Port 0 lets the system choose a free one, so the address is known only once the server
  // listens; the last test asks for it there.
  await new Promise<void>((listo) => proveedor.listen(0, '127.0.0.1', listo))
  taqueria = await abrirTaqueria()
  admin = await clienteDe('admin')
})
afterAll(async () => {
  await taqueria.cerrar()
  await new Promise((listo) => proveedor.close(listo))
})
// The limits of a month are counted from sitio_ia_uso, so rows left by one test would change what
// the next is allowed. Texts, branding and saved versions are not touched here, and a test that
// depends on them sets them itself.
beforeEach(() => taqueria.servidor.base.ejecutar('delete from sitio_ia_uso; delete from sitio_ia_borradores'))

/**
 * Values go as parameters, in contrast to ejecutar, which takes plain SQL and can hold several
 * statements.
 */
const consultar = <Fila = Record<string, unknown>>(texto: string, ...valores: unknown[]) =>
  taqueria.servidor.base.consultar<Fila>(texto, valores)
/**
 * Signs in anew on each call, so the client acts with the rights of that person and not with those
 * of the service.
 */
const clienteDe = async (quien: Persona) =>
  taqueria.servidor.cliente(await taqueria.servidor.token(taqueria.cuentas[quien]))

/** Asks the generator; a refusal is its status and its words. */
async function pedir<Datos = unknown>(accion: string, borrador: string, resto: object = {}, quien = admin) {
  // A refusal does not throw: it comes back as a pair such as [409, 'Tu sitio ya se está
  // generando.']. A call whose result is ignored therefore passes silently, and it is the state
  // read afterwards that shows whether the stage really ran.
  const { data, error } = await quien.functions.invoke<Datos>('sitio-ia', {
    body: { accion, borrador_id: borrador, ...resto },
  })
  if (!error) return data as Datos
  return [error.context.status, (await error.context.json()).error] as const
}

/**
 * The columns of a draft that the tests look at. The plan of stages is null when no run belongs to
 * the draft, as after its files have changed.
 */
interface Fila {
  readonly estado: string
  readonly error: string | null
  readonly etapas: PlanDeEtapas | null
  readonly resultado: SitioGenerado | null
}
const leer = async (id: string) =>
  (await admin.from('sitio_ia_borradores').select().eq('id', id).single().throwOnError()).data as Fila

/**
 * Uploads as admin and returns the paths in the order of the files, so rutas[2] is the third file
 * given. An empty list gives a draft that has answers only, which is enough to generate a site.
 */
async function subir(archivos: readonly (readonly [ArchivoBorrador['tipo'], string, Buffer])[]) {
  // The row comes first, since its id is a folder in the path of each file.
  const { data } = await admin.from('sitio_ia_borradores').insert({}).select('id').single().throwOnError()
  const lista: ArchivoBorrador[] = []
  for (const [tipo, nombre, datos] of archivos) {
    const ruta = `${casa.empresa}/${data.id}/${randomUUID()}-${nombre}`
    // The type follows from the name and not from the bytes. That is how a test can pass off
    // something else as a JPEG: terraza.jpg holds nothing but the letters GIF8.
    const mime = nombre.endsWith('.png') ? 'image/png' : 'image/jpeg'
    const { error } = await admin.storage.from('sitio-ia').upload(ruta, datos, { contentType: mime })
    expect(error).toBeNull()
    lista.push({ ruta, tipo, mime, nombre })
  }
  const entradas = {
    cocina: 'tacos al carbón',
    especial: 'Molemos la salsa en piedra',
    tono: 'divertido',
    domicilio: 'si',
  }
  // Files and answers are written only after the uploads have succeeded, so the draft lists no
  // path that is not stored.
  await admin
    .from('sitio_ia_borradores')
    .update({ archivos: lista, entradas })
    .eq('id', data.id)
    .throwOnError()
  return { id: data.id as string, rutas: lista.map(({ ruta }) => ruta) }
}

/** A draft that nobody has touched for a month. */
const envejecer = (id: string) =>
  taqueria.servidor.base.ejecutar(`set session_replication_role = replica;
    update sitio_ia_borradores set updated_at = now() - interval '31 days' where id = '${id}';
    set session_replication_role = origin`)

/**
 * A plain area of one colour. The size matters where a picture should be good enough for the
 * cover; the tests that only count or move files use 10 by 10.
 */
const foto = (ancho: number, alto: number, color: string) =>
  sharp({ create: { width: ancho, height: alto, channels: 3, background: color } })
    .jpeg()
    .toBuffer()
/**
 * Red covers 70 of the 100 rows and yellow the other 30, so the order of the two colours is beyond
 * doubt when the brand colours are taken from the picture.
 */
const logo = () =>
  sharp(
    Buffer.from(
      '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100"><rect width="200" height="70" fill="#b3202a"/><rect y="70" width="200" height="30" fill="#f2b01e"/></svg>',
    ),
  )
    .png()
    .toBuffer()
/**
 * Draws real text, for the menu is read from the picture. The baselines stand at 100, 190, 280 and
 * so on, which leaves room for seven lines within the height of 700.
 */
const carta = (renglones: readonly string[]) =>
  sharp(
    Buffer.from(
      `<svg xmlns="http://www.w3.org/2000/svg" width="900" height="700"><rect width="900" height="700" fill="#fff"/>${renglones
        .map(
          (renglon, i) =>
            `<text x="60" y="${100 + i * 90}" font-size="44" font-family="sans-serif">${renglon}</text>`,
        )
        .join('')}</svg>`,
    ),
  )
    .jpeg()
    .toBuffer()

test('files and answers become a site that the public sees, and a menu, with nobody to ask', async () => {
  const { id, rutas } = await subir([
    ['logo', 'logo.png', await logo()],
    ['foto', 'Received.jpg', await foto(1300, 700, '#333')],
    ['foto', 'taco-de-suadero.jpg', await foto(1200, 700, '#a33')],
    [
      'menu',
      'carta.jpg',
      await carta(['TACOS', 'Taco de suadero .................. $ 32.50', 'Taco al pastor $ 28']),
    ],
    ['foto', 'terraza.jpg', Buffer.from('GIF8')],
  ])
  const { etapas } = (await pedir<{ etapas: PlanDeEtapas }>('iniciar', id)) as { etapas: PlanDeEtapas }
  // Only the file marked as menu is queued for reading. The photos and the logo belong to the
  // other stage.
  expect(etapas.menu.partes.map(({ archivos }) => archivos)).toEqual([[rutas[3]]])
  // The first start is still open, so a second one is a conflict and does not begin the plan
  // again.
  expect(await pedir('iniciar', id)).toEqual([409, 'Tu sitio ya se está generando.'])
  // Writing depends on what the reading stages leave behind, and the server itself holds to that
  // order instead of relying on the caller.
  expect(await pedir('etapa', id, { etapa: 'redactar' })).toEqual([
    400,
    'Todavía falta leer una parte de tus archivos.',
  ])
  // Both reading stages run at once on the same row. Each has to store its result without wiping
  // that of the other, or the writing stage that follows would be refused.
  expect(
    await Promise.all([{ etapa: 'analizar' }, { etapa: 'menu', parte: 0 }].map((e) => pedir('etapa', id, e))),
  ).toEqual([{}, {}])
  expect(await pedir('etapa', id, { etapa: 'redactar' })).toEqual({})

  const { estado, resultado, etapas: hechas } = await leer(id)
  expect([estado, hechas?.redactar.estado, hechas?.menu.partes[0]?.intentos]).toEqual(['listo', 'listo', 1])
  // The red is taken over as it is, while the accent #bd8917 is a darker shade of the yellow
  // #f2b01e in the logo.
  expect(resultado?.marca.colores).toMatchObject({ primario: '#b3202a', acento: '#bd8917' })
  const [portada] = resultado?.secciones ?? []
  // The cover is the photo of the suadero taco and not the larger Received.jpg. Pictures are named
  // as archivo: plus their path as long as the site is a proposal.
  expect(portada?.datos.imagen_url).toBe(`archivo:${rutas[2]}`)
  // Five files went in and three pictures come out. The name taco-de-suadero.jpg is turned into a
  // description, and the others get a text around the name of the restaurant.
  expect(resultado?.imagenes.map(({ alt }) => alt)).toEqual([
    'Taco de suadero',
    'Logo de Una',
    'Una foto de Una',
  ])
  // The branch brings orders, and has drawn no zone yet.
  expect(resultado?.notas_para_dueno[0]).toContain('dibuja tu zona de reparto')
  // The owner answered that he delivers, but without a zone the site must not promise it. The
  // notes tell him what is missing, and the texts for the public stay silent.
  expect(JSON.stringify([resultado?.secciones, resultado?.contenido])).not.toMatch(
    /llevamos|en casa|domicilio/,
  )
  // Dots, spaces and the currency sign are stripped: the first line of the card ends as 32.5. A
  // dish gets the photo whose name matches it, and null where there is none, as for the pastor.
  expect(resultado?.menu.categorias).toMatchObject([
    {
      nombre: 'Tacos',
      platillos: [
        { nombre: 'Taco de suadero', precio: 32.5, foto: `archivo:${rutas[2]}` },
        { nombre: 'Taco al pastor', precio: 28, foto: null },
      ],
    },
  ])
  expect(await taqueria.llamar('admin', 'sitio_ia_cuota', {})).toMatchObject({
    usadas_mes: 1,
    disponible: true,
  })

  // Regenerating one section gives another title, even without instructions, and keeps the
  // picture.
  const { seccion } = (await pedir('seccion', id, { seccion_id: 'hero-1', instrucciones: '' })) as {
    seccion: typeof portada
  }
  expect(seccion).toMatchObject({ id: 'hero-1', datos: { imagen_url: portada?.datos.imagen_url } })
  expect(seccion?.datos.titulo).not.toBe(portada?.datos.titulo)

  // These two writes come after the proposal. They are what makes the first publication below
  // fail, and the saved draft of the editor is the older of the two versions listed at the end.
  await taqueria.llamar('admin', 'sitio_editor_guardar', { p_sitio: { tema: {}, secciones: [] } })
  await taqueria.llamar('admin', 'update_company_content', {
    p_content: { privacy: { body: 'Aviso' }, seo: { og_image_url: '/foto', title: 'Antes' } },
  })
  const p_publicacion = {
    tema: { id: 'urbano' },
    secciones: resultado?.secciones,
    contenido: { faq: [{ q: '¿?', a: '!' }], seo: { title: 'Ahora' }, privacy: { body: 'No' } },
    marca: { primary_color: '#b3202a', secondary_color: '#111111', tagline: 'Ven' },
  }
  await expect(
    taqueria.llamar('admin', 'sitio_ia_publicar', { p_borrador: id, p_publicacion }),
  ).rejects.toThrow('Alguien cambió tu sitio después de esta propuesta.')
  // The first pass overrides the change on purpose. The second needs no override, since nothing
  // has changed since the first, and being identical it adds no further version: the list below
  // holds a single one of origin ia.
  for (const p_encima of [true, false])
    await taqueria.llamar('admin', 'sitio_ia_publicar', { p_borrador: id, p_publicacion, p_encima })
  const { data: publicado } = await admin.from('company_content').select('content').single().throwOnError()
  // Texts are merged by field: seo keeps its picture and takes the new title, and faq is added.
  // The privacy notice is left alone although the publication carries one.
  expect(publicado.content).toEqual({
    privacy: { body: 'Aviso' },
    seo: { og_image_url: '/foto', title: 'Ahora' },
    faq: [{ q: '¿?', a: '!' }],
    sitio: { version: 1, tema: { id: 'urbano' }, secciones: resultado?.secciones },
  })
  const { data: versiones } = await admin
    .from('sitio_versiones')
    .select('origen')
    .order('created_at', { ascending: false })
    .throwOnError()
  expect(versiones).toEqual([{ origen: 'ia' }, { origen: 'borrador' }])
  const [marca] = await consultar(
    `select branding ->> 'tagline' as frase from companies where id = $1`,
    casa.empresa,
  )
  expect([(await leer(id)).estado, marca?.frase]).toEqual(['publicado', 'Ven'])
}, 60_000)

test('texts that somebody wrote by hand outlive one generated site after the other', async () => {
  // Title and body are written by hand and the subtitle is left out, so each generated site may
  // fill in the subtitle but not the other two. The empty title for seo counts as not written.
  const about = { title: 'Nacimos aquí', body: 'De verdad' }
  await taqueria.llamar('admin', 'update_company_content', { p_content: { about, seo: { title: '' } } })
  for (const cocina of ['sushi', 'pizza']) {
    const { id } = await subir([])
    // There is no menu to read without files, so two stages complete the run. Calling this again
    // on the same draft starts a new run over the finished one.
    const generar = async () => {
      await pedir('iniciar', id)
      for (const etapa of ['analizar', 'redactar']) await pedir('etapa', id, { etapa })
      return (await leer(id)).resultado
    }
    const cambiar = (cambio: object) =>
      admin.from('sitio_ia_borradores').update(cambio).eq('id', id).throwOnError()
    await cambiar({ entradas: { cocina } })
    const enLinea = cocina === 'pizza'
    // Ordering online is off for sushi and on for pizza, and the check below wants the texts to
    // invite to order in the second case only.
    await consultar('update privado.business_settings set web_enabled = $1', enLinea)
    const resultado = await generar()
    const dicho = JSON.stringify([resultado?.secciones, resultado?.contenido])
    expect(/en línea|\bp[ií]de/i.test(dicho)).toBe(enLinea)
    // What he has left to the generator does not stay with them: a subtitle on sushi over a page on pizza.
    const comida = cocina === 'sushi' ? 'Sushi' : 'Pizza'
    // On the second round the published title is 'Una | Sushi', which came from the generator, and
    // it gives way to 'Una | Pizza'. The title and body of about stay the same in both rounds.
    expect(resultado?.contenido).toMatchObject({
      about: { ...about, subtitle: `${comida}, para disfrutar aquí o llevar.` },
      seo: { title: `Una | ${comida}` },
    })
    const { tema, secciones, contenido } = resultado ?? {}
    // What he has written in the review only is in the next proposal too, be it of the same files.
    const faq = [{ q: '¿Hay lugar?', a: 'Siempre' }]
    const revision = { contenido: { ...contenido, faq }, marca: { tagline: 'La mía' } }
    // The review is kept inside the result, beside the proposal, so a new run has to carry it over
    // before it replaces that result.
    await cambiar({ resultado: { ...resultado, revision } })
    expect(await generar()).toMatchObject({ contenido: { about, faq }, marca: { tagline: 'La mía' } })
    const p_publicacion = { tema, secciones, contenido, marca: {} }
    await taqueria.llamar('admin', 'sitio_ia_publicar', { p_borrador: id, p_publicacion })
    // The next one comes when the files of this one are long gone.
    await envejecer(id)
  }
})

test('what somebody has changed since a site was proposed stays, or is named before anything takes its place', async () => {
  const guardar = (p_content: object) => taqueria.llamar('admin', 'update_company_content', { p_content })
  const publicado = async () =>
    (await admin.from('company_content').select('content').single().throwOnError()).data.content
  await guardar({})
  const { id } = await subir([])
  await pedir('iniciar', id)
  for (const etapa of ['analizar', 'redactar']) await pedir('etapa', id, { etapa })
  const { resultado } = await leer(id)
  const contenido = resultado?.contenido ?? {}
  const marca = { primary_color: '#aa0000', secondary_color: '#111111', tagline: 'Propuesta' }
  // Calls the procedure through the client itself, because a conflict is told in the hint and the
  // details of the error and not in its message alone.
  const publicar = (cambio: object = {}, p_encima = false) => {
    const p_publicacion = {
      tema: { id: 'urbano' },
      secciones: resultado?.secciones,
      contenido,
      marca,
      ...cambio,
    }
    return admin.rpc('sitio_ia_publicar', { p_borrador: id, p_publicacion, p_encima })
  }

  // Written by hand between the proposal and its publication.
  await guardar({ about: { title: 'A mano', body: '' } })
  // No conflict here: the title written by hand stays, and the body, which was saved empty, is
  // filled from the proposal.
  expect((await publicar()).error).toBeNull()
  expect(await publicado()).toMatchObject({
    about: { title: 'A mano', body: contenido.about?.body },
    seo: contenido.seo,
  })

  // Changed elsewhere once it was public: a new colour of the design undoes none of it.
  const { sitio, ...textos } = await publicado()
  // What is published next still carries the older title for seo and the tagline 'Propuesta'. Both
  // equal what this draft published before, so they do not count as a wish to change anything, and
  // only the theme is written.
  await guardar({ ...textos, faq: [{ q: '¿Hay lugar?', a: 'Sí' }], seo: { title: 'Mío' } })
  await taqueria.llamar('admin', 'update_company_profile', { p_branding: { tagline: 'La de siempre' } })
  expect((await publicar({ tema: { id: 'casual' } })).error).toBeNull()
  expect(await publicado()).toMatchObject({
    faq: [{ q: '¿Hay lugar?', a: 'Sí' }],
    seo: { title: 'Mío' },
    sitio: { tema: { id: 'casual' } },
  })
  const [frase] = await consultar(
    `select branding ->> 'tagline' as frase from companies where id = $1`,
    casa.empresa,
  )
  expect(frase).toEqual({ frase: 'La de siempre' })

  // Both have changed the same, and somebody has published another design.
  await taqueria.llamar('admin', 'sitio_editor_publicar', { p_sitio: { ...sitio, tema: { id: 'minimal' } } })
  // The title for seo was 'Mío' by hand and becomes 'Otro' here, so both sides have moved away
  // from what was last published. The theme clashes too, since the editor has put minimal in its
  // place.
  const encima = { contenido: { ...contenido, seo: { title: 'Otro' } } }
  const { error } = await publicar(encima)
  // The details name one conflict per line, in words for the owner, and the hint is the fixed code
  // that tells this refusal from others.
  expect([error?.hint, error?.details]).toEqual([
    'sitio_cambiado',
    'El diseño que está publicado\nTextos para Google',
  ])
  // The refusal is complete: not even the parts without a conflict are written.
  expect(await publicado()).toMatchObject({ seo: { title: 'Mío' }, sitio: { tema: { id: 'minimal' } } })
  expect((await publicar(encima, true)).error).toBeNull()
  expect(await publicado()).toMatchObject({ seo: { title: 'Otro' }, sitio: { tema: { id: 'urbano' } } })
})

test('handwork that a new restaurant published after the proposal is not replaced unasked', async () => {
  // Without this row the proposal has no earlier site to be compared with. A design published
  // meanwhile must still be noticed as a change.
  await consultar('delete from company_content where company_id = $1', casa.empresa)
  const { id } = await subir([])
  await pedir('iniciar', id)
  for (const etapa of ['analizar', 'redactar']) await pedir('etapa', id, { etapa })
  const aMano = { version: 1, tema: { id: 'minimal' }, secciones: [] }
  await taqueria.llamar('admin', 'sitio_editor_publicar', { p_sitio: aMano })
  const { tema, secciones, contenido } = (await leer(id)).resultado ?? {}
  const p_publicacion = { tema, secciones, contenido, marca: {} }
  const { error } = await admin.rpc('sitio_ia_publicar', { p_borrador: id, p_publicacion })
  expect([error?.hint, error?.details]).toEqual(['sitio_cambiado', 'El diseño que está publicado'])
})

test('a month has its limit, and only finished runs count', async () => {
  const { id } = await subir([])
  const usar = (tipo: string, veces: number) =>
    consultar(
      `insert into sitio_ia_uso (company_id, tipo) select $1, $2 from generate_series(1, $3)`,
      casa.empresa,
      tipo,
      veces,
    )
  // Nine of ten are used, so one more run may start. While it is open it already holds the last
  // place, and the start of another draft is refused: 9 finished plus 1 running makes 10.
  await usar('completa', 9)
  expect(await pedir('iniciar', id)).toHaveProperty('etapas')
  // The last one of the month is on its way.
  const otro = await subir([])
  expect(await pedir('iniciar', otro.id)).toEqual([
    400,
    'Ya usaste las generaciones de este mes. Se renuevan el día 1.',
  ])
  for (const etapa of ['analizar', 'redactar']) await pedir('etapa', id, { etapa })
  expect((await leer(id)).estado).toBe('listo')
  await usar('seccion', 40)
  expect(await pedir('seccion', id, { seccion_id: 'hero-1' })).toEqual([
    400,
    'Ya usaste las regeneraciones de sección de este mes.',
  ])
  // The run that was open has become a row of its own when it finished, which brings the count
  // from 9 to 10. Sections are counted apart.
  expect(await taqueria.llamar('admin', 'sitio_ia_cuota', {})).toEqual({
    usadas_mes: 10,
    limite_mes: 10,
    disponible: false,
    secciones_usadas: 40,
    secciones_limite: 40,
    secciones_disponible: false,
  })
})

test('a new site takes the files of forgotten ones along', async () => {
  const imagen = await foto(10, 10, '#333')
  const [viejo, apartado, reciente, nuevo] = [
    await subir([['foto', 'a.jpg', imagen]]),
    await subir([['foto', 'd.jpg', imagen]]),
    await subir([['foto', 'b.jpg', imagen]]),
    await subir([['foto', 'c.jpg', imagen]]),
  ]
  for (const { id } of [viejo, apartado]) await envejecer(id)
  // What a version of the editor shows has no public copy.
  const secciones = [{ tipo: 'hero', datos: { imagen_url: `archivo:${apartado.rutas[0]}` } }]
  // The select from the drafts serves only to find the company; which draft it meets does not
  // matter.
  await consultar(
    "insert into sitio_versiones (company_id, origen, sitio) select company_id, 'borrador', $1 from sitio_ia_borradores limit 1",
    JSON.stringify({ tema: {}, secciones }),
  )
  const rutas = [viejo, apartado, reciente, nuevo].flatMap((uno) => uno.rutas).sort()
  const quedan = async () =>
    (
      await consultar<{ name: string }>(
        `select name from storage.objects where bucket_id = 'sitio-ia' and name = any ($1) order by name`,
        rutas,
      )
    ).map(({ name }) => name)
  // Starting deletes nothing. The files go when the run of the new site is finished, so an attempt
  // that is given up costs nobody his old draft.
  await pedir('iniciar', nuevo.id)
  // Its owner can still go back to the old one.
  expect(await quedan()).toEqual(rutas)
  for (const etapa of ['analizar', 'redactar']) await pedir('etapa', nuevo.id, { etapa })
  // Of the two old drafts only one is cleared. The other is just as old, but a saved version still
  // shows its picture, so its file and its row stay, and three drafts of four remain.
  expect(await quedan()).toEqual(rutas.filter((ruta) => !viejo.rutas.includes(ruta)))
  expect(await consultar('select from sitio_ia_borradores')).toHaveLength(3)
})

test('a stage belongs to whoever took it last, and new files end the run', async () => {
  const { id } = await subir([])
  await pedir('iniciar', id)
  const servicio = taqueria.servidor.cliente(taqueria.servidor.claves.servicio)
  // Takes the stage as the function does, with the key of the service. The answer holds the
  // intento that is needed to finish it, or null while somebody else has it.
  const tomar = async () =>
    (await servicio.rpc('sitio_ia_tomar_etapa', { p_borrador: id, p_etapa: 'analizar' }).throwOnError()).data
  const terminar = (p_intento: string) =>
    servicio
      .rpc('sitio_ia_terminar_etapa', { p_borrador: id, p_etapa: 'analizar', p_intento, p_datos: {} })
      .throwOnError()
  const primero = await tomar()
  expect(await tomar()).toBeNull()
  await consultar(
    `update sitio_ia_borradores set etapas = jsonb_set(etapas, '{analizar,inicio}', '"2026-12-31T00:00:00.000Z"') where id = $1`,
    id,
  )
  const segundo = await tomar()
  // A late answer from the first holder is ignored without an error. The stage stays with the
  // second, whose intento is the one that counts.
  await terminar(primero.intento)
  expect((await leer(id)).etapas?.analizar).toMatchObject({ estado: 'generando', intentos: 2 })
  await terminar(segundo.intento)
  expect((await leer(id)).etapas?.analizar.estado).toBe('listo')

  // The run was planned for the earlier files. Replacing them drops the plan, so a stage still on
  // its way finds nothing to continue.
  await admin
    .from('sitio_ia_borradores')
    .update({ archivos: [], estado: 'subiendo' })
    .eq('id', id)
    .throwOnError()
  expect(await leer(id)).toMatchObject({ estado: 'subiendo', etapas: null })
  expect(await pedir('etapa', id, { etapa: 'redactar' })).toEqual([
    400,
    'Este sitio ya no se está generando. Vuelve a empezar.',
  ])
})

test('nobody generates, reads or publishes with what is not his', async () => {
  const { id, rutas } = await subir([['foto', 'a.jpg', await foto(10, 10, '#000')]])
  for (const quien of ['vecino', 'cajero'] as const) {
    const cliente = await clienteDe(quien)
    for (const accion of ['iniciar', 'etapa', 'seccion']) {
      // The answer is the same for another company and for a colleague without the right, and it
      // does not reveal that the draft exists.
      expect(await pedir(accion, id, { etapa: 'analizar' }, cliente)).toEqual([
        404,
        'Ese borrador ya no existe',
      ])
    }
  }
  const vecino = await clienteDe('vecino')
  const { data: suyo } = await vecino
    .from('sitio_ia_borradores')
    .insert({})
    .select('id')
    .single()
    .throwOnError()
  // The draft is his own but the path lies in the folder of another company. A constraint in the
  // database refuses it, whatever the client sends.
  const ajenos = { archivos: [{ ruta: rutas[0], tipo: 'foto', mime: 'image/jpeg', nombre: 'a' }] }
  const { error } = await vecino.from('sitio_ia_borradores').update(ajenos).eq('id', suyo.id)
  expect(error?.message).toContain('archivos_propios')
  const p_publicacion = { tema: {}, secciones: [], contenido: {}, marca: {} }
  await expect(
    taqueria.llamar('vecino', 'sitio_ia_publicar', { p_borrador: id, p_publicacion }),
  ).rejects.toThrow('Ese borrador ya no existe.')
})

test('a provider sees the files; what it says is checked, and when it fails the stage tells so', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { port } = proveedor.address() as AddressInfo
  vi.stubEnv('IA_URL', `http://127.0.0.1:${port}/`)
  const local = taqueria
  // The server is opened after the variable is set, so that it starts with the address of the
  // provider. The helpers follow, since they read taqueria and admin on each call.
  taqueria = await abrirTaqueria()
  admin = await clienteDe('admin')
  try {
    const { id, rutas } = await subir([
      ['foto', 'a.jpg', await foto(10, 10, '#000')],
      ['foto', 'b.jpg', await foto(10, 10, '#fff')],
    ])
    await pedir('iniciar', id)
    responder = () => null
    const [otraVez, texto] = [503, 'No se pudo completar este paso. Intenta de nuevo.']
    // Two failures answer 503 and leave the stage pending, so the caller may simply ask again. The
    // third, below, is accepted as a call but puts the stage in error, together with the text for
    // the owner.
    for (let i = 0; i < 2; i++) {
      expect(await pedir('etapa', id, { etapa: 'analizar' })).toEqual([otraVez, texto])
      expect((await leer(id)).etapas?.analizar).toMatchObject({ estado: 'pendiente', error: null })
    }
    expect(await pedir('etapa', id, { etapa: 'analizar' })).toEqual({})
    expect((await leer(id)).etapas?.analizar).toMatchObject({
      estado: 'error',
      error: texto,
    })
    // Both photos must be in the question. The answer mixes valid and invalid on purpose: photos
    // are numbered from 1, so 2 is rutas[1], while there is no photo 9 and 'rojo' is not a colour
    // in hexadecimal.
    responder = (pregunta) => {
      expect(pregunta.match(/data:image\/jpeg;base64/g)).toHaveLength(2)
      return {
        colores: { primario: '#ABCDEF', secundario: 'rojo' },
        fotos: [
          { numero: 2, uso: 'hero', alt: 'Barra' },
          { numero: 1, uso: 'descartar' },
          { numero: 9, uso: 'x' },
        ],
      }
    }
    await pedir('etapa', id, { etapa: 'analizar' })
    let escribe = ''
    responder = (pregunta) => {
      escribe = pregunta
      return {
        estilo: 'barroco',
        secciones: { hero: { titulo: 'x'.repeat(200) }, propuesta: { items: [{}] } },
      }
    }
    // Changed between the two stages, so the question for the texts must take the country as it is
    // at that moment.
    await consultar("update companies set country = 'CL' where id = $1", casa.empresa)
    await pedir('etapa', id, { etapa: 'redactar' })
    expect(escribe).toContain('como se habla en Chile')
    const { resultado } = await leer(id)

    // Somebody whose provider stays away gets his site all the same, with the next try of his own.
    const otro = await subir([])
    await pedir('iniciar', otro.id)
    await pedir('etapa', otro.id, { etapa: 'analizar' })
    responder = () => null
    // Three failures put the writing in error. The call after them succeeds although the provider
    // still gives nothing, so the texts are then made without it.
    for (let i = 0; i < 3; i++) await pedir('etapa', otro.id, { etapa: 'redactar' })
    expect((await leer(otro.id)).estado).toBe('error')
    await pedir('etapa', otro.id, { etapa: 'redactar' })
    expect((await leer(otro.id)).estado).toBe('listo')

    // The valid colour is kept in lower case and the invalid one replaced by a default. An unknown
    // style likewise falls back to a known theme.
    expect(resultado?.marca.colores).toMatchObject({ primario: '#abcdef', secundario: '#1c1917' })
    expect(resultado?.tema.id).toBe('tradicional')
    const datos = Object.fromEntries(resultado?.secciones.map(({ tipo, datos }) => [tipo, datos]) ?? [])
    // A title of 200 characters is cut to 90, and the one empty item of the proposal is completed
    // to three. The discarded photo does not turn up in the story either.
    expect(datos.hero).toMatchObject({ titulo: 'x'.repeat(90), imagen_url: `archivo:${rutas[1]}` })
    expect(datos.propuesta?.items).toHaveLength(3)
    expect(datos.historia?.imagen_url).toBeUndefined()
  } finally {
    responder = undefined
    vi.unstubAllEnvs()
    await taqueria.cerrar()
    // The second server is closed while the variable still points to it. Then the first goes back,
    // for afterAll closes whatever the variable holds at the end.
    taqueria = local
  }
}, 60_000)
