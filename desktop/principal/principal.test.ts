/*
 * Starts the whole register with iniciarCaja on a fake shell and checks it from outside: what the
 * window showed, which messages were obeyed, what was written to disk. Each test gets a temporary
 * folder as its data directory, and abrir may be called several times in it, each call being a new
 * start over the files left there. Messages go through the rules that the fake shell received,
 * with senders made by desde. The last test replaces the clock, so that half hours pass at once.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Remitente } from '../cascaron/Cascaron.ts'
import { CascaronDePruebas } from '../pruebas/CascaronDePruebas.ts'
import { iniciarCaja } from './iniciarCaja.ts'
import { slugDe } from './slugDe.ts'

const ORIGEN = 'https://asador.tavrix.test'
const SETUP = '/app/desktop/setup/index.html'

let carpeta: string
beforeEach(() => {
  carpeta = mkdtempSync(join(tmpdir(), 'tavrix-caja-'))
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  // Undone after every test, so that a fake clock or a silenced console cannot leak into the next
  // one.
  vi.useRealTimers()
  vi.restoreAllMocks()
  rmSync(carpeta, { recursive: true })
})

/**
 * Reads the disk and not the register's memory, so it proves that a change would outlive a
 * restart.
 */
const guardada = () => JSON.parse(readFileSync(join(carpeta, 'tavrix-caja.json'), 'utf8'))

async function abrir(
  config: unknown = { origin: ORIGEN, address: 'Asador' },
  entorno: NodeJS.ProcessEnv = {},
) {
  // With null nothing is written, and a file from an earlier start or from the test itself stays
  // as it was.
  if (config) writeFileSync(join(carpeta, 'tavrix-caja.json'), JSON.stringify(config))
  const cascaron = new CascaronDePruebas(carpeta)
  await iniciarCaja(cascaron, { entorno: { TAVRIX_DOMAIN: 'Tavrix.TEST', ...entorno } })
  const { ventana, reglas } = cascaron
  // The plain sender is the main frame of the register's own window; otro changes one trait to
  // make a stranger of it.
  const desde = (url: string, otro: Partial<Remitente> = {}): Remitente => ({
    ventana,
    esMarcoPrincipal: true,
    url,
    ...otro,
  })
  // Chooses an entry by its exact text, as a click would. An unknown text does nothing, so a wrong
  // label shows up only in the expectations that follow.
  const elegir = (texto: string) => {
    const entradas = cascaron.menus.flatMap(({ entradas }) => (entradas === 'edicion' ? [] : entradas))
    const entrada = entradas.find((una) => una.tipo === 'accion' && una.texto === texto)
    if (entrada?.tipo === 'accion') entrada.alElegir()
  }
  return { cascaron, ventana, reglas, desde, elegir }
}

test('it opens its restaurant, or asks for one', async () => {
  expect((await abrir()).ventana.mostradas).toEqual([`${ORIGEN}/pos`])
  // The file of the first start still names the other restaurant, so this also shows that a forced
  // address wins over the saved one. Path and query are dropped: /x?y becomes /pos.
  expect((await abrir(null, { TAVRIX_CAJA_URL: 'https://otro.test:8443/x?y' })).ventana.mostradas).toEqual([
    'https://otro.test:8443/pos',
  ])
  // An array, null and a string are no configuration and count as an empty one. The last value is
  // an object, but currentOrigin refuses an origin that is not a string. The forced address cannot
  // be parsed either, so setup appears.
  for (const rota of [[], null, 'x', { origin: 7 }]) {
    writeFileSync(join(carpeta, 'tavrix-caja.json'), JSON.stringify(rota))
    const { ventana } = await abrir(null, { TAVRIX_CAJA_URL: 'no es una dirección' })
    expect(ventana.mostradas).toEqual([`${SETUP}?domain=tavrix.test&actual=`])
  }
  expect(slugDe('https://asador.tavrix.test:8443', 'tavrix.test')).toBe('asador')
  // None of these is exactly one label before the domain: the bare domain, two labels, a name that
  // merely ends alike without the dot, something that is no address, and no origin.
  const sinSlug = ['https://tavrix.test', 'https://a.b.tavrix.test', 'https://otrotavrix.test', 'x', null]
  expect(sinSlug.map((origen) => slugDe(origen, 'tavrix.test'))).toEqual(sinSlug.map(() => null))
})

test('a message is obeyed only from the page that may send it', async () => {
  const { reglas, ventana, desde, cascaron } = await abrir()
  const pos = desde(`${ORIGEN}/pos/caja`)
  const pantalla = desde(`${pathToFileURL(SETUP)}?actual=x`)
  // Each stranger fails in one respect: a subframe, no window, another scheme, a host that only
  // begins like the right one, a local file that is not one of the app's screens, an empty
  // address.
  const ajenos = [
    desde(`${ORIGEN}/pos`, { esMarcoPrincipal: false }),
    desde(`${ORIGEN}/pos`, { ventana: null }),
    desde('http://asador.tavrix.test/pos'),
    desde('https://asador.tavrix.test.malo.test/pos'),
    desde('file:///app/desktop/otra/index.html'),
    desde(''),
  ]
  expect(reglas.pregunta(pos)).toEqual({
    origen: ORIGEN,
    host: 'asador.tavrix.test',
    slug: 'asador',
    version: '1.0.3',
    copiaLocal: false,
    plataforma: 'linux',
  })
  expect(ajenos.map((ajeno) => reglas.pregunta(ajeno))).toEqual(ajenos.map(() => null))

  // 'toString' is no request but exists on every object by inheritance, so it shows that only the
  // table's own names count.
  const delPos = ['certificadoQz', 'firmarQz', 'impresoras', 'buscarImpresorasRed', 'imprimir', 'toString']
  for (const nombre of delPos) {
    for (const ajeno of [...ajenos, pantalla]) {
      await expect(reglas.peticion(nombre, [], ajeno)).rejects.toThrow(new Error('No permitido'))
    }
  }
  // The point of sale is refused here as well, since choosing a restaurant belongs to the local
  // screens.
  for (const ajeno of [...ajenos, pos]) {
    const rechazo = { ok: false, error: 'No permitido' }
    expect(await reglas.peticion('guardarRestaurante', ['otro', true], ajeno)).toEqual(rechazo)
    reglas.aviso('reintentar', [''], ajeno)
  }
  for (const ajeno of [...ajenos, pantalla]) reglas.aviso('recargarEnLinea', [], ajeno)
  // Still the one load from the start: none of the refused notices reloaded the window or moved
  // it.
  expect(ventana.mostradas).toEqual([`${ORIGEN}/pos`])

  reglas.aviso('recargarEnLinea', [], pos)
  // A foreign address is not followed but replaced by the start of the point of sale; the
  // restaurant's own address, in the next line, is loaded as given.
  reglas.aviso('reintentar', ['https://malo.test/'], pantalla)
  reglas.aviso('reintentar', [`${ORIGEN}/pos/mesas`], pantalla)
  expect(ventana.mostradas.slice(1)).toEqual(['recargar', `${ORIGEN}/pos`, `${ORIGEN}/pos/mesas`])
  // The sender's address is still right, but a destroyed window is no longer the register's.
  ventana.destruida = true
  expect(reglas.pregunta(pos)).toBeNull()
  expect(cascaron.abiertasFuera).toEqual([])
})

test('installed printers are only looked up for a job that needs one', async () => {
  const { reglas, ventana, desde } = await abrir()
  const imprimir = (destino: unknown, datos: unknown) =>
    reglas.peticion('imprimir', [destino, datos], desde(`${ORIGEN}/pos`))
  // The leading space does not hide that this is a network destination. It is refused for lying
  // outside the local network, and the list of printers is never asked for. That check has to come
  // before the next job, which does need the list.
  await expect(imprimir(' red:8.8.8.8', new Uint8Array(1))).rejects.toThrow('tu red local')
  expect(ventana.impresoras).not.toHaveBeenCalled()
  await expect(imprimir('Otra', new Uint8Array(1))).rejects.toThrow('"Otra" no está instalada')
  await expect(imprimir('Tickets', [1, 2])).rejects.toThrow('No hay nada que imprimir.')
})

test('what cannot be written is told without saying where it lies', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // A file with the folder's name makes the certificate fail. The start logs that and goes on,
  // which is why console.error is silenced and abrir still succeeds.
  writeFileSync(join(carpeta, 'qz'), 'in the way of the folder')
  const { reglas, desde } = await abrir()
  const certificado = reglas.peticion('certificadoQz', [], desde(`${ORIGEN}/pos`))
  // Node words such errors like "EEXIST: file already exists, mkdir '/some/path'". Cut at the
  // first comma, only the code and the plain words remain, and the pattern allows neither a slash
  // nor a quote.
  await expect(certificado).rejects.toThrow(/^E[A-Z]+: [a-z ]+$/)
})

test('pages stay with their restaurant, and links to elsewhere open in the browser', async () => {
  const { reglas, cascaron } = await abrir()
  expect(reglas.navegacion(`${ORIGEN}/pos/mesas`)).toBe(true)
  expect(reglas.navegacion(pathToFileURL(SETUP).href)).toBe(true)
  expect(reglas.navegacion('https://mapas.test/')).toBe(false)
  expect(reglas.ventanaNueva(`${ORIGEN}/ticket`, ORIGEN)).toBe(true)
  expect(reglas.ventanaNueva('tel:555', ORIGEN)).toBe(false)
  expect(reglas.ventanaNueva('file:///C:/Windows/System32/calc.exe', ORIGEN)).toBe(false)
  // In an empty window the point of sale prints a bill; it has the origin of whoever opens it.
  expect(reglas.ventanaNueva('about:blank', `${ORIGEN}/pos`)).toBe(true)
  // An empty window is judged by who opens it, so the same address that was allowed to the point
  // of sale is refused to another origin.
  expect(reglas.ventanaNueva('about:blank', 'https://malo.test/')).toBe(false)
  expect(reglas.redireccion('https://malo.test/')).toBe(false)
  expect(console.warn).toHaveBeenLastCalledWith('[caja] Redirección bloqueada: https://malo.test/')
  // Refused links go to the browser if their kind is allowed: the web page and the telephone
  // number did, the local file did not. The blocked redirect is absent too, since redirects are
  // only logged.
  expect(cascaron.abiertasFuera).toEqual(['https://mapas.test/', 'tel:555'])
  expect(cascaron.permitido('geolocation', ORIGEN)).toBe(true)
  expect(cascaron.permitido('media', ORIGEN)).toBe(false)
})

test('another restaurant is saved whole, and nothing else that the register remembers is lost', async () => {
  const { reglas, ventana, desde, elegir } = await abrir({
    origin: ORIGEN,
    address: 'Asador',
    qz: { huella: 'ab' },
  })
  elegir('Cambiar restaurante…')
  await vi.waitFor(() => expect(ventana.preguntar).toHaveBeenCalled())
  // The fake's usual answer is not 0, so asking alone changes nothing; the 0 given next stands for
  // "Cambiar".
  expect(ventana.mostradas).toHaveLength(1)
  ventana.preguntar.mockResolvedValueOnce(0)
  elegir('Cambiar restaurante…')
  await vi.waitFor(() => expect(ventana.mostradas[1]).toBe(`${SETUP}?domain=tavrix.test&actual=Asador`))

  const pantalla = desde(pathToFileURL(SETUP).href)
  const origin = 'https://taqueria.tavrix.test'
  expect(await reglas.peticion('guardarRestaurante', ['Taqueria', false], pantalla)).toEqual({
    ok: true,
    origin,
  })
  // The address is kept as typed beside the origin made from it, and the qz field is untouched.
  expect(guardada()).toEqual({ origin, address: 'Taqueria', qz: { huella: 'ab' } })
  // The load follows the answer by a short timer, so it has to be waited for.
  await vi.waitFor(() => expect(ventana.mostradas[2]).toBe(`${origin}/pos`))
  // The sender's page was the register's own until a moment ago. The rules read the origin at each
  // message, so the change counts at once.
  expect(reglas.pregunta(desde(`${ORIGEN}/pos`))).toBeNull()
})

test('a page of the restaurant that does not load gives way to the offline screen', async () => {
  const { ventana } = await abrir()
  const url = `${ORIGEN}/pos/caja`
  // Each of these three failures misses one condition: a subframe, an aborted load, another
  // origin. The fourth, below, meets them all.
  ventana.fallar({ url, esMarcoPrincipal: false, abortada: false })
  ventana.fallar({ url, esMarcoPrincipal: true, abortada: true })
  ventana.fallar({ url: 'https://otro.test/', esMarcoPrincipal: true, abortada: false })
  expect(ventana.mostradas).toHaveLength(1)
  ventana.fallar({ url, esMarcoPrincipal: true, abortada: false })
  const destino = encodeURIComponent(url)
  expect(ventana.mostradas[1]).toBe(`/app/desktop/sin-conexion/index.html?destino=${destino}`)
})

test('once the network is back the page is told, once, and again a while after "Después"', async () => {
  // The clock must be fake before abrir, or timers set during the start would run in real time.
  vi.useFakeTimers()
  mkdirSync(join(carpeta, 'dist'))
  writeFileSync(join(carpeta, 'dist', 'index.html'), 'inicio')
  const { cascaron, ventana, reglas, desde } = await abrir()
  const pos = desde(`${ORIGEN}/pos`)
  const navegar = () =>
    cascaron.manejador?.(new Request(pos.url, { headers: { 'sec-fetch-mode': 'navigate' } }))
  const MINUTO = 60_000

  // The network fails for this one navigation, so the page comes from the copy written above and
  // the probing begins.
  cascaron.pedir.mockRejectedValueOnce(new Error('sin red'))
  await navegar()
  expect(reglas.pregunta(pos)).toMatchObject({ copiaLocal: true })
  cascaron.pedir.mockRejectedValueOnce(new Error('sin red'))
  await vi.advanceTimersByTimeAsync(30_000)
  expect(ventana.noticias).toEqual([])
  await vi.advanceTimersByTimeAsync(10 * MINUTO)
  expect(ventana.noticias).toEqual([['volvioInternet', null]])
  // The failed navigation, the failed probe at 30 seconds and the good one at 60. The notice then
  // stops further probes, although the timer runs on for the rest of the ten minutes.
  expect(cascaron.pedir).toHaveBeenCalledTimes(3)

  reglas.aviso('posponerAvisoConexion', [], pos)
  // "Después" waits 15 minutes: after 14 nothing new has come, and after 16 the second notice has.
  await vi.advanceTimersByTimeAsync(14 * MINUTO)
  expect(ventana.noticias).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(2 * MINUTO)
  expect(ventana.noticias).toHaveLength(2)
  // This navigation gets its answer from the network, which ends the probing; the 20 minutes that
  // follow would otherwise leave time for another notice.
  await navegar()
  expect(reglas.pregunta(pos)).toMatchObject({ copiaLocal: false })
  await vi.advanceTimersByTimeAsync(20 * MINUTO)
  expect(ventana.noticias).toHaveLength(2)
})
