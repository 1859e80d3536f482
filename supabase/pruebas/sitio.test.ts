/*
 * Checks the life of a restaurant's site design: saved as a draft, published into the company's
 * content, kept as a version, restored or discarded, and its pictures copied to public storage.
 * The tests act as a persona and then read the tables back with the admin's token. They share one
 * server, but drafts, versions and content are emptied before each test. A caller may pass
 * p_visto, the moment of the draft last seen, and is refused when something else has changed
 * since.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { abrirTaqueria, type Persona, type Taqueria } from './taqueria.ts'

let taqueria: Taqueria
beforeAll(async () => {
  taqueria = await abrirTaqueria()
})
afterAll(() => taqueria.cerrar())
// Versions must go too, because several tests count them all or take the first one they read.
beforeEach(() =>
  taqueria.servidor.base.ejecutar(`delete from sitio_editor_borradores; delete from sitio_versiones;
    update company_content set content = '{}'`),
)

/** A design whose keys are in no order that a database would give them. */
const diseno = (titulo: string) => ({
  version: 1,
  tema: { modo: 'claro', id: 'casual' },
  secciones: [{ tipo: 'texto', id: 'b', datos: { titulo, a: 1 } }],
})
const editar = <T>(funcion: string, argumentos: object = {}, quien: Persona = 'admin') =>
  taqueria.llamar<T>(quien, `sitio_editor_${funcion}`, argumentos)

/**
 * Reads through the API with the admin's token rather than straight from the database, and throws
 * when a query fails, so that an error can't pass for an empty table.
 */
async function leer(tabla: string, columnas: string) {
  const { admin } = taqueria.cuentas
  const cliente = taqueria.servidor.cliente(await taqueria.servidor.token(admin))
  return (await cliente.from(tabla).select(columnas).throwOnError()).data as unknown as Record<
    string,
    unknown
  >[]
}
const borrador = async () => (await leer('sitio_editor_borradores', 'sitio, updated_at'))[0]
const publicado = async () => {
  const [fila] = await leer('company_content', 'content')
  return (fila?.content as { sitio?: unknown } | undefined)?.sitio
}

test('a design is a draft, then what the public sees, and can be brought back', async () => {
  await taqueria.llamar('admin', 'update_company_content', { p_content: { faq: [] } })
  const [uno, dos] = [diseno('uno'), diseno('dos')]
  await editar('guardar', { p_sitio: uno })
  await editar('guardar', { p_sitio: dos })
  // Compared as text because toEqual ignores the order of keys, and a design must come back in the
  // order it was sent. Two saves leave one draft, the later, and publish nothing.
  expect([await publicado(), JSON.stringify((await borrador())?.sitio)]).toEqual([
    undefined,
    JSON.stringify(dos),
  ])

  expect(JSON.stringify(await editar('publicar', { p_sitio: uno }))).toBe(JSON.stringify(uno))
  await editar('publicar', { p_sitio: dos })
  // Publishing replaces only the sitio key, so the faq saved at the start survives. The draft's
  // row stays, with a null design.
  expect(await leer('company_content', 'content')).toEqual([{ content: { faq: [], sitio: dos } }])
  expect((await borrador())?.sitio).toBeNull()

  const versiones = await leer('sitio_versiones', 'id, origen, sitio')
  const primera = versiones.find(({ sitio }) => JSON.stringify(sitio) === JSON.stringify(uno))
  expect(primera).toMatchObject({ origen: 'editor' })
  // Restoring fills the draft and leaves the public site at the second design until somebody
  // publishes.
  expect(await editar('restaurar', { p_version: primera?.id })).toEqual(uno)
  expect([await publicado(), (await borrador())?.sitio]).toEqual([dos, uno])
  await editar('descartar')
  expect((await borrador())?.sitio).toBeNull()
})

describe('somebody who has not seen the latest', () => {
  const cambiado = expect.objectContaining({ hint: 'sitio_cambiado' })

  test('writes over nothing, however it was changed', async () => {
    const p_sitio = diseno('ajeno')
    // Saving returns the moment that the next call hands in as p_visto. '-infinity' says that no
    // draft was seen: right for this first save, wrong for the next, which finds one.
    const p_visto = await editar<string>('guardar', { p_sitio: diseno('mío'), p_visto: '-infinity' })
    await expect(editar('guardar', { p_sitio, p_visto: '-infinity' })).rejects.toEqual(cambiado)
    await editar('publicar', { p_sitio: diseno('mío'), p_visto })
    const [version] = await leer('sitio_versiones', 'id')
    // Publishing has moved things on, so the moment obtained before it is stale for each of the
    // three functions. A call without p_visto is not compared, which is how the save after the
    // loop gets through.
    for (const [funcion, datos] of [
      ['guardar', { p_sitio }],
      ['publicar', { p_sitio }],
      ['restaurar', { p_version: version?.id }],
    ] as const) {
      await expect(editar(funcion, { ...datos, p_visto }), funcion).rejects.toEqual(cambiado)
    }
    await editar('guardar', { p_sitio })
    await expect(editar('descartar', { p_visto })).rejects.toEqual(cambiado)
    expect([await publicado(), (await borrador())?.sitio]).toEqual([diseno('mío'), p_sitio])
  })

  test('is only the second of two at once', async () => {
    const p_visto = await editar<string>('guardar', { p_sitio: diseno('antes') })
    // All three start from the same moment, and whichever is written first makes it stale for the
    // other two.
    const intentos = ['a', 'b', 'c'].map((titulo) => editar('guardar', { p_sitio: diseno(titulo), p_visto }))
    const listos = (await Promise.allSettled(intentos)).filter(({ status }) => status === 'fulfilled')
    expect(listos).toHaveLength(1)
  })

  test('is not taken for somebody whose answer got lost', async () => {
    const p_sitio = diseno('mío')
    const cada = { p_sitio, p_visto: '-infinity' }
    // The repeat sends '-infinity' although a draft exists by then, and still gets the same moment
    // back, because the design is the one already stored. The content tells a retry from a
    // conflict.
    expect(await editar('guardar', cada)).toBe(await editar('guardar', cada))
    const p_visto = (await borrador())?.updated_at
    // The second round sends the moment from before the first publication and still succeeds,
    // without adding another version.
    for (let i = 0; i < 2; i++) expect(await editar('publicar', { p_sitio, p_visto })).toEqual(p_sitio)
    expect(await leer('sitio_versiones', 'id')).toHaveLength(1)
  })
})

test('thirty versions are kept, and none of them goes for a design that was never published', async () => {
  for (let i = 0; i < 32; i++) await editar('publicar', { p_sitio: diseno(`${i}`) })
  for (let i = 0; i < 32; i++) await editar('apartar', { p_sitio: diseno(`sin publicar ${i}`) })
  const titulos = (await leer('sitio_versiones', 'sitio')).map(({ sitio }) => JSON.stringify(sitio))
  // Published and set-aside designs each have their own limit, 30 + 30 = 60. The two oldest of
  // each kind, 0 and 1, are gone; the quotes in the pattern keep it from matching titles such as
  // 10 or 21.
  expect(titulos).toHaveLength(60)
  expect(titulos.join()).not.toMatch(/"titulo":"(sin publicar )?[01]"/)
})

test('a draft that gives way becomes a version first, once', async () => {
  const apartados = async () =>
    (await leer('sitio_versiones', 'origen, sitio'))
      .filter(({ origen }) => origen === 'borrador')
      .map(({ sitio }) => sitio)
  const [publicada, tarde, otra] = [diseno('publicada'), diseno('una tarde'), diseno('otra')]
  await editar('publicar', { p_sitio: publicada })
  const [version] = await leer('sitio_versiones', 'id')
  await editar('guardar', { p_sitio: tarde })
  // The restored version takes the place of 'una tarde' in the draft, so that design is set aside
  // first. Saving 'otra' over the restored one then adds nothing, as that one already is a
  // version.
  await editar('restaurar', { p_version: version?.id })
  expect(await apartados()).toEqual([tarde])
  await editar('guardar', { p_sitio: otra })
  await editar('descartar')
  // What is a version already needs no other one, whatever the order of its keys.
  for (const p_sitio of [otra, publicada, { secciones: tarde.secciones, tema: tarde.tema, version: 1 }])
    await editar('apartar', { p_sitio })
  expect(await apartados()).toEqual([tarde, otra])
})

test('only the administration of the restaurant changes its site, and only to a design', async () => {
  const p_sitio = diseno('x')
  await editar('publicar', { p_sitio })
  const [version] = await leer('sitio_versiones', 'id')
  for (const quien of ['encargado', 'cajero', 'mesero'] as const) {
    await expect(editar('guardar', { p_sitio }, quien)).rejects.toThrow('Solo la administración')
    await expect(editar('publicar', { p_sitio }, quien)).rejects.toThrow('Solo la administración')
    await expect(editar('descartar', {}, quien)).rejects.toThrow('Solo la administración')
    await expect(editar('apartar', { p_sitio }, quien)).rejects.toThrow('Solo la administración')
  }
  // The neighbour gets the same message for a version of this restaurant as for an id that was
  // just made up, so the answer does not tell which ids exist.
  for (const p_version of [version?.id, randomUUID()]) {
    await expect(editar('restaurar', { p_version }, 'vecino')).rejects.toThrow('Esa versión ya no existe.')
  }
  // Another restaurant's publication goes to its own content and leaves this one as it was.
  await editar('publicar', { p_sitio: diseno('del vecino') }, 'vecino')
  expect(await publicado()).toEqual(p_sitio)
  // A design must be an object with both a list of sections and an object as its theme: the first
  // two are no such object, the third has no sections and the last has text for a theme.
  for (const malo of [null, [], { tema: {} }, { secciones: [], tema: 'x' }]) {
    await expect(editar('guardar', { p_sitio: malo })).rejects.toThrow('no se pudo leer')
  }
})

test('pictures of a draft are copied to where the public sees them, under an id alone', async () => {
  const clienteDe = async (quien: Persona) =>
    taqueria.servidor.cliente(await taqueria.servidor.token(taqueria.cuentas[quien]))
  const admin = await clienteDe('admin')
  const { data: borrador } = await admin
    .from('sitio_ia_borradores')
    .insert({})
    .select('id, company_id')
    .single()
  const ruta = (nombre: string) => `${borrador?.company_id}/${borrador?.id}/${randomUUID()}-${nombre}`
  // The third path lies in the same company's folder but under another draft, and is not listed in
  // archivos. All three are uploaded, so a picture left out below is not simply absent.
  const [foto, heic, ajena] = [
    ruta('mi-casa.png'),
    ruta('otra.heic'),
    ruta('de-otro.png').replace(`${borrador?.id}`, 'otro'),
  ]
  for (const [una, contentType] of [
    [foto, 'image/png'],
    [heic, 'image/heic'],
    [ajena, 'image/png'],
  ] as const) {
    expect((await admin.storage.from('sitio-ia').upload(una, 'GIF8', { contentType })).error).toBeNull()
  }
  const archivos = [{ ruta: foto }, { ruta: heic }]
  await admin.from('sitio_ia_borradores').update({ archivos }).eq('id', borrador?.id).throwOnError()

  const body = { accion: 'publicar_imagenes', borrador_id: borrador?.id, rutas: [foto, heic, ajena] }
  const publicar = async (quien: Persona) => (await clienteDe(quien)).functions.invoke('sitio-ia', { body })
  const { data } = await publicar('admin')
  // The HEIC picture is listed and still gets no address, and the path of the other draft is
  // passed over without failing the call.
  expect(Object.keys(data.urls)).toEqual([foto])
  expect(data.urls[foto]).toMatch(
    /^\/storage\/v1\/object\/public\/product-images\/[\da-f-]+\/sitio\/[\da-f-]{36}$/,
  )
  // Fetched with no token, as a visitor to the site would.
  expect(await (await fetch(taqueria.servidor.url + data.urls[foto])).text()).toBe('GIF8')
  for (const quien of ['vecino', 'cajero'] as const) {
    expect((await publicar(quien)).error?.context.status).toBe(404)
  }
  // Taken out of the files for another run, it stays with the proposal that shows it.
  const secciones = [{ id: 'hero-1', tipo: 'hero', datos: { imagen_url: `archivo:${foto}` } }]
  await admin
    .from('sitio_ia_borradores')
    .update({ archivos: [], resultado: { secciones } })
    .eq('id', borrador?.id)
    .throwOnError()
  // The same address comes back instead of that of a second copy. With archivos empty, the
  // archivo: reference in the proposal is enough for the picture to be accepted.
  expect((await publicar('admin')).data).toEqual(data)
  const publica = data.urls[foto]
  const sitio = { tema: {}, secciones: [{ id: 'hero-1', tipo: 'hero', datos: { imagen_url: publica } }] }
  const p_publicacion = { ...sitio, contenido: {}, marca: {} }
  await admin
    .rpc('sitio_ia_publicar', { p_borrador: borrador?.id, p_publicacion, p_encima: true })
    .throwOnError()
  // Months later the draft's own file is gone, and the site goes on showing the photo.
  await admin.storage.from('sitio-ia').remove([foto])
  expect((await publicar('admin')).data).toEqual(data)
  // Deleted from the site, it does not come back with the next publication.
  await admin.storage.from('sitio-ia').upload(foto, 'GIF8', { contentType: 'image/png' })
  // Storage wants the path inside the bucket, which is what follows the bucket's name in the
  // address.
  await admin.storage.from('product-images').remove([publica.split('/product-images/')[1]])
  expect((await publicar('admin')).data.urls).toEqual({})
})
