/*
 * Follows a proposal from the generator's result to the public site: how it becomes an editable
 * revision, what stops it, and what happens to its photos. The functions under test run for real,
 * and only the call that publishes images is replaced by a fake. Sections are built with ids made
 * of their type, such as `hero-1`, so that expected orders can be read at a glance.
 */
import { describe, expect, test } from 'vitest'
import { leerSitio, type SeccionSitio } from '@/builder/documento/Sitio.ts'
import type { BorradorIA, ResultadoIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { armarPublicacion, imagenesPorPublicar } from '@/builder/ia/revision/armarPublicacion.ts'
import { conFotosPublicas, disenoPorApartar } from '@/builder/ia/revision/publicarFotos.ts'
import { revisarParaPublicar } from '@/builder/ia/revision/revisarParaPublicar.ts'
import { revisionDesdeResultado } from '@/builder/ia/revision/revisionDesdeResultado.ts'

/**
 * `resto` comes last, so a test can override the id, the visibility or the data. Two sections of
 * one type share an id unless the test gives another.
 */
const seccion = (tipo: string, resto: Partial<SeccionSitio> = {}) =>
  ({ id: `${tipo}-1`, tipo, visible: true, datos: {}, ...resto }) as SeccionSitio
/**
 * Its colours are valid, so a test that expects messages about sections gets none about the theme.
 */
const resultado = (...tipos: string[]) =>
  ({
    marca: { colores: { primario: '#111111', secundario: '#222222', acento: '#333333' } },
    secciones: tipos.map((tipo) => seccion(tipo)),
  }) as unknown as ResultadoIA
const ids = (revision: RevisionIA) => revision.secciones.map(({ id }) => id)

describe('a fresh revision', () => {
  test('has a look even when the result names none, and a stored one is opened as it was left', () => {
    // Neither theme nor visibility nor data is given, so each of them has to come from the
    // defaults.
    const fresca = revisionDesdeResultado({ secciones: [{ id: 'a', tipo: 'faq' } as never] })
    expect(fresca).toMatchObject({
      tema: { id: 'moderno', modo: 'claro' },
      secciones: [{ visible: true, datos: {} }],
    })
    const revision = revisionDesdeResultado(resultado('hero'))
    const publicado = { secciones: [seccion('banner')], tema: {} }
    // The stored revision wins over both the empty result and the published banner, which would be
    // added to a fresh one.
    expect(revisionDesdeResultado({ ...resultado(), revision }, publicado)).toEqual(revision)
  })

  test('takes over what people have designed on the published site', () => {
    // Each section here stands for one case: an extra at the very start, a look with a video, an
    // empty look, an extra whose id is taken, an extra after another extra, and one after a
    // section that the new site lacks.
    const publicado = {
      tema: { tipografia: { texto: 'lora' } },
      secciones: [
        seccion('texto', { id: 'primero' }),
        seccion('hero', { estilo: { fondo: 'video', fondo_video: '/v.mp4' } }),
        seccion('historia', { estilo: {} }),
        seccion('banner', { id: 'hero-1' }),
        seccion('texto', { id: 'tras-banner' }),
        seccion('resenas'),
        seccion('texto', { id: 'suelto' }),
      ],
    }
    // The banner's id `hero-1` is in use, so its copy becomes `hero-1-2`, and `tras-banner` has to
    // find it under that new id. `suelto` followed `resenas`, which the new site does not have, so
    // it goes before the closing `cta_final`.
    const revision = revisionDesdeResultado(resultado('hero', 'historia', 'cta_final'), publicado)
    expect(ids(revision)).toEqual([
      'primero',
      'hero-1',
      'historia-1',
      'hero-1-2',
      'tras-banner',
      'suelto',
      'cta_final-1',
    ])
    // In the layout that shows it.
    expect(revision.secciones[1]).toMatchObject({
      estilo: { fondo: 'video', fondo_video: '/v.mp4' },
      datos: { estilo: 'imagen_completa' },
    })
    expect(revision.tema.tipografia).toEqual({ texto: 'lora' })
    // Nineteen sections leave room for one of the four published extras; the others are dropped at
    // the limit of 20.
    const casiLlena = resultado(...Array.from({ length: 19 }, () => 'faq'))
    expect(revisionDesdeResultado(casiLlena, publicado).secciones).toHaveLength(20)
  })
})

test('what keeps a site from the public is told, hidden sections aside', () => {
  // All four sections have empty data. Only `faq` gives no message, as it needs neither a title
  // nor a number of items.
  const revision = revisionDesdeResultado(resultado('hero', 'galeria', 'propuesta', 'faq'))
  expect(revisarParaPublicar(revision)).toEqual([
    'Portada: escribe un título.',
    'Galería: elige al menos 3 fotos u oculta la sección.',
    'Lo que nos distingue: necesita de 3 a 4 puntos con título.',
  ])
  // With every section hidden, their own problems are no longer told, and one message asks for a
  // visible section instead. The short form `#abc` does not count as a valid colour.
  const oculta = {
    ...revision,
    tema: { ...revision.tema, colores: { primario: '#abc' } },
    secciones: revision.secciones.map((una) => ({ ...una, visible: false })),
  }
  // What the owner has written for his site before is no longer than its form lets it be.
  const suyos = { about: { body: 'a'.repeat(10_000) }, faq: [{ q: '¿Y?', a: 'a'.repeat(2001) }] }
  // The text of 10,000 characters is exactly at its limit and gives no message; the answer is one
  // character over.
  expect(revisarParaPublicar({ ...oculta, contenido: suyos })).toEqual([
    'Muestra al menos una sección.',
    'La respuesta a “¿Y?”: el texto es muy largo (máximo 2000).',
    'El color primario no es válido.',
  ])
})

test('pictures are published with their sections, also hidden ones, and left out where they could not be copied', () => {
  // `archivo:` marks a private file. `a` is used twice, `z` only by a hidden section, and `/c` is
  // an address already, so the paths to publish are a, b and z, each once.
  const revision = {
    ...revisionDesdeResultado(resultado()),
    secciones: [
      seccion('hero', { datos: { imagen_url: 'archivo:a', titulo: 'x' } }),
      seccion('galeria', {
        datos: { imagenes: [{ url: 'archivo:b', alt: 'b' }, { url: 'archivo:a' }, { url: '/c', alt: 'c' }] },
      }),
      seccion('historia', { visible: false, datos: { imagen_url: 'archivo:z' } }),
    ],
  }
  expect(imagenesPorPublicar(revision.secciones)).toEqual(['a', 'b', 'z'])
  const { secciones, marca } = armarPublicacion(
    { ...revision, marca: { ...revision.marca, tagline: 'x'.repeat(200) } },
    { a: '/publica/a' },
  )
  // Only `a` got a public address. The gallery loses its entry for `b` but keeps `/c`, and the
  // hidden section loses the field itself, so no private reference reaches the public document.
  expect(secciones.map(({ datos }) => datos)).toEqual([
    { imagen_url: '/publica/a', titulo: 'x' },
    { imagenes: [{ url: '/publica/a' }, { url: '/c', alt: 'c' }] },
    {},
  ])
  // The tagline of 200 characters is cut to 160, and without a logo address the key is absent, not
  // empty.
  expect([marca.tagline.length, 'logo_url' in marca]).toEqual([160, false])
})

test('photos become public with what shows them, and not with a proposal that is set aside', async () => {
  const copiadas: string[] = []
  const api = {
    // When copying, the fake records the paths and gives an address for each. Without copying it
    // records nothing and leaves out the first path, as if only the later ones had been published
    // before.
    publicarImagenes: async (_: string, rutas: readonly string[], { copiar = true } = {}) => {
      if (copiar) copiadas.push(...rutas)
      return Object.fromEntries(rutas.map((ruta) => [ruta, `/publica/${ruta}`]).slice(copiar ? 0 : 1))
    },
  }
  // No section uses `suelta`, so it must not turn up among the copies.
  const archivos = ['puesta', 'galeria', 'suelta'].map((nombre) => ({
    ...{ ruta: `e/b/${nombre}`, nombre },
    ...{ tipo: 'foto', mime: 'image/jpeg' },
  }))
  const borrador = { id: 'b', estado: 'listo', archivos } as unknown as BorradorIA
  const secciones = [
    seccion('hero', { visible: false, datos: { imagen_url: 'archivo:e/b/puesta' } }),
    seccion('galeria', { datos: { imagenes: [{ url: 'archivo:e/b/galeria' }] } }),
  ]
  const apartado = await disenoPorApartar(api, borrador, {
    ...revisionDesdeResultado(resultado()),
    secciones,
  })
  const fotos = ({ secciones: estas }: ReturnType<typeof leerSitio>) => estas.map(({ datos }) => datos)
  expect(copiadas).toEqual([])
  // The first photo had no public address and keeps its private reference; the second uses the one
  // it already had.
  expect(fotos(leerSitio(apartado))).toEqual([
    { imagen_url: 'archivo:e/b/puesta' },
    { imagenes: [{ url: '/publica/e/b/galeria' }] },
  ])
  // The draft's id is read from the second part of the path: `b` in `e/b/puesta`.
  expect(fotos(await conFotosPublicas(api, leerSitio(apartado)))[0]?.imagen_url).toBe('/publica/e/b/puesta')
  // Only the photo that was still private is copied.
  expect(copiadas).toEqual(['e/b/puesta'])
})
