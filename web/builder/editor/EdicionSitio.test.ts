/*
 * Runs the editing session of a site against a real backend and compares what the editor shows
 * with what is stored. Each test opens one or more sessions on the same company, changes the
 * design, and lets the writes through with `vaciar`, `publicar` or a similar call before it looks
 * at the tables. The `version` number of a design serves as its mark, so that a single number
 * tells which design is shown, stored or set aside. The sessions share nothing but the backend,
 * which is how two people or two tabs are played.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { plantillaInicial, temaPorOmision } from '@/builder/documento/plantillaInicial.ts'
import type { Sitio } from '@/builder/documento/Sitio.ts'
import { abrirEdicion } from '@/builder/editor/abrirEdicion.ts'
import { EdicionSitio, type SinGuardar } from '@/builder/editor/EdicionSitio.ts'
import { cargarEstadoSitio } from '@/builder/guardado/estadoSitio.ts'
import { listarVersiones, type VersionSitio } from '@/builder/guardado/listarVersiones.ts'
import { abrirBackendReal, type BackendReal, EMPRESA_REAL } from '@/core/pruebas/backendReal.ts'

/**
 * One backend serves the whole file, so rows outlive a test unless they are deleted.
 */
let servidor: BackendReal
beforeAll(async () => {
  servidor = await abrirBackendReal()
})
afterAll(() => servidor.cerrar())
// The tests compare whole lists of versions and expect drafts to be null, so a row left by the
// test before would break them.
beforeEach(() =>
  servidor.base.ejecutar(
    'delete from sitio_editor_borradores; delete from company_content; delete from sitio_versiones',
  ),
)

const plantilla = plantillaInicial('Casa Luz', temaPorOmision())
const guardado = () => cargarEstadoSitio(EMPRESA_REAL)
/**
 * Builds the session directly, without the copies of unsaved work that `abrirEdicion` takes. The
 * state is read at this moment: two sessions opened in a row start from the same one.
 */
const abrir = async () => new EdicionSitio(EMPRESA_REAL, await guardado(), plantilla)
const poner = (edicion: EdicionSitio, version: number) => edicion.cambiar((sitio) => ({ ...sitio, version }))
const versiones = async () =>
  (await listarVersiones(EMPRESA_REAL)).map(({ sitio }) => (sitio as unknown as Sitio).version)
const presente = (edicion: EdicionSitio) => edicion.leer().historial.presente

test('what is edited while a publication is under way is a draft of its own', async () => {
  const edicion = await abrir()
  poner(edicion, 2)
  // Not awaited yet: the design is taken when `publicar` is called, so the section removed on the
  // next line stays out of it.
  const publicacion = edicion.publicar()
  edicion.cambiar((sitio) => ({ ...sitio, secciones: sitio.secciones.slice(1) }))
  expect(await publicacion).toBe(true)
  expect(edicion.leer()).toMatchObject({ publicado: plantilla, hayBorrador: false, guardado: 'pendiente' })
  // Five sections are the template's six less the one cut off during the publication.
  expect(await edicion.vaciar()).toBe(true)
  expect((await guardado()).borrador).toMatchObject({ secciones: { length: 5 } })

  // Now there is a published design to return to, and it is what the backend holds, so nothing is
  // left to write.
  await edicion.descartar()
  expect([presente(edicion), edicion.leer().guardado, (await guardado()).borrador]).toEqual([
    plantilla,
    'listo',
    null,
  ])
})

test('without a publication, discarding leads to the first page, which is a draft then', async () => {
  const edicion = await abrir()
  poner(edicion, 2)
  await edicion.vaciar()
  await edicion.descartar()
  // The template is shown but stored nowhere, hence `pendiente` and not `listo`.
  expect([presente(edicion), edicion.leer().guardado]).toEqual([plantilla, 'pendiente'])
  await edicion.vaciar()
  expect((await guardado()).borrador).toEqual(plantilla)
})

test('a restored version is a step that can be taken back, and what it replaces is a version', async () => {
  const edicion = await abrir()
  await edicion.publicar()
  // Left unsaved on purpose: `restaurar` flushes it first, and only so can 2 turn up among the
  // versions.
  poner(edicion, 2)
  const [version] = await listarVersiones(EMPRESA_REAL)
  await edicion.restaurar(version as VersionSitio)
  expect(await versiones()).toEqual([2, 1])
  expect([presente(edicion), edicion.leer().hayBorrador, edicion.leer().guardado]).toEqual([
    plantilla,
    true,
    'listo',
  ])
  // The restored design went into the history as an ordinary change, so one step leads back to 2,
  // which is then saved like any edit.
  edicion.deshacer()
  expect(presente(edicion).version).toBe(2)
  await edicion.vaciar()
  expect((await guardado()).borrador?.version).toBe(2)
})

test.each(['propio', 'ajeno'] as const)(
  'of two people’s designs the other one is a step back, and both are versions: %s',
  async (conservar) => {
    // Both have seen the same empty state. Once Ana has stored 2, Beto's 3 rests on something
    // outdated.
    const [ana, beto] = [await abrir(), await abrir()]
    poner(ana, 2)
    await ana.vaciar()
    poner(beto, 3)
    // The order inside the array counts: the failed save comes first, and publishing must not get
    // past the conflict either.
    expect([await beto.vaciar(), beto.leer().fallo, await beto.publicar()]).toEqual([
      false,
      'cambiado',
      false,
    ])
    expect((await guardado()).borrador?.version).toBe(2)

    await beto.resolver(conservar)
    // With `propio` Beto's steps are 3, 2, 3, and undoing shows 2. With `ajeno` they are 3, 2, and
    // undoing shows 3.
    const [elegido, otro] = conservar === 'propio' ? [3, 2] : [2, 3]
    // The same in both cases, because the stored design is set aside before the editor's own,
    // whichever is chosen.
    expect(await versiones()).toEqual([3, 2])
    expect([await beto.vaciar(), beto.leer().fallo]).toEqual([true, null])
    expect((await guardado()).borrador?.version).toBe(elegido)
    beto.deshacer()
    expect(presente(beto).version).toBe(otro)
  },
)

test('what a page could not save is the first edit of the next one', async () => {
  const antes = await abrir()
  poner(antes, 2)
  await antes.vaciar()
  poner(antes, 3)
  // Through JSON and back, since such a copy has to survive as text.
  const pendiente = JSON.parse(JSON.stringify(antes.sinGuardar)) as SinGuardar
  const copia = (sinGuardar: SinGuardar) => ({ lugar: 'copia', texto: null, sinGuardar })
  const abrirCon = (...copias: readonly SinGuardar[]) =>
    abrirEdicion(EMPRESA_REAL, plantilla, copias.map(copia))
  const siguiente = await abrirCon(pendiente)
  expect([presente(siguiente.edicion).version, siguiente.edicion.leer().guardado]).toEqual([3, 'pendiente'])
  siguiente.edicion.deshacer()
  expect(presente(siguiente.edicion).version).toBe(2)

  // What it had sent arrives only now.
  const tardia = await abrirCon({ ...pendiente, enviados: [plantilla, plantilla] })
  // Plays a write of the earlier page that lands after the new one has opened. As the design is
  // among `enviados`, it counts as the editor's own and 3 may replace it.
  await servidor.base.consultar('update sitio_editor_borradores set sitio = $1', [JSON.stringify(plantilla)])
  expect([await tardia.edicion.vaciar(), (await guardado()).borrador?.version]).toEqual([true, 3])

  const otra = await abrir()
  poner(otra, 4)
  await otra.vaciar()
  const deOtraPestana = { ...pendiente, sitio: { ...plantilla, version: 5 } }
  // Two copies, 3 and 5, meet a draft that has moved on to 4. The first becomes the edit and runs
  // into the conflict, the second is set aside as a version, and 4 stays untouched.
  const { edicion, apartadas } = await abrirCon(pendiente, deOtraPestana)
  expect([await edicion.vaciar(), edicion.leer().fallo, apartadas]).toEqual([false, 'cambiado', 1])
  expect([(await guardado()).borrador?.version, await versiones()]).toEqual([4, [5]])
})

test('what arrives for an editor that has closed goes into the one that is open', async () => {
  const cerrada = await abrir()
  const abierta = await abrir()
  cerrada.relevar(abierta)
  poner(cerrada, 2)
  // The closed editor has passed the change on and kept nothing, so it has nothing to store.
  expect([presente(abierta).version, await abierta.vaciar(), await cerrada.vaciar()]).toEqual([2, true, true])
})
