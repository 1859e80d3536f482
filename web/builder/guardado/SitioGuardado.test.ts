import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { cargarEstadoSitio } from '@/builder/guardado/estadoSitio.ts'
import { listarVersiones, type VersionSitio } from '@/builder/guardado/listarVersiones.ts'
import { SitioGuardado } from '@/builder/guardado/SitioGuardado.ts'
import { abrirBackendReal, type BackendReal, EMPRESA_REAL } from '@/core/pruebas/backendReal.ts'

let servidor: BackendReal
/** How many of the next writes get no answer; those after them get theirs. */
let respuestasPerdidas = 0
beforeAll(async () => {
  servidor = await abrirBackendReal(
    ({ ruta }) => !ruta.includes('/sitio_editor_') || respuestasPerdidas-- <= 0,
  )
})
afterAll(() => servidor.cerrar())
beforeEach(async () => {
  respuestasPerdidas = 0
  await servidor.base.ejecutar('delete from sitio_editor_borradores; delete from company_content')
})

const diseno = (titulo: string) => ({
  tema: { id: 'casual' },
  secciones: [{ tipo: 'texto', datos: { titulo } }],
})
const estado = () => cargarEstadoSitio(EMPRESA_REAL)
const abrir = async () => new SitioGuardado(EMPRESA_REAL, await estado())

test('an editor goes on after each thing that it does', async () => {
  expect(await estado()).toEqual({ borrador: null, borradorAt: null, publicado: null, contenido: {} })
  const editor = await abrir()
  await editor.guardarBorrador(diseno('a'))
  await editor.publicarSitio(diseno('a'))
  await editor.guardarBorrador(diseno('b'))
  await editor.descartarBorrador()
  const [descartada] = await listarVersiones(EMPRESA_REAL)
  expect(await editor.restaurarVersion(descartada as VersionSitio)).toEqual(diseno('b'))
  const borradorAt = await editor.guardarBorrador(diseno('c'))
  expect(await estado()).toEqual({ borrador: diseno('c'), borradorAt, publicado: diseno('a'), contenido: {} })
})

test('it writes over nobody, and its own lost answers are nobody’s', async () => {
  const [ana, beto] = [await abrir(), await abrir()]
  respuestasPerdidas = 1
  await expect(ana.guardarBorrador(diseno('a'))).rejects.toThrow()
  await ana.guardarBorrador(diseno('ab'))
  await expect(beto.guardarBorrador(diseno('x'))).rejects.toThrow('Alguien más cambió el sitio')
  respuestasPerdidas = 1
  expect(await ana.publicarSitio(diseno('ab'))).toEqual(diseno('ab'))
  await ana.guardarBorrador(diseno('abc'))
  await (await abrir()).publicarSitio(diseno('y'))
  await expect(ana.guardarBorrador(diseno('abcd'))).rejects.toThrow('Alguien más cambió el sitio')
  expect(await estado()).toMatchObject({ borrador: null, publicado: diseno('y') })
})
