/*
 * Exercises network printing from the destination text to the bytes a printer receives, through
 * `configurar` and an `Equipo` supplied by `RedDePruebas`. Its addresses lead to real servers on
 * the loopback interface, so sockets and `setTimeout` run for real while `performance.now()` moves
 * only when a test advances it. Each test starts with an empty data folder and an empty network.
 * `red.intentos` shows which addresses were tried, and `red.salieron()` hands over what was
 * printed and forgets it.
 */
import { once } from 'node:events'
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { type AddressInfo, connect, createServer, Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { parsearArp } from './arp.ts'
import { configurar, MAX_BYTES } from './configurar.ts'
import { destinoRedValido, leerRed } from './DestinoRed.ts'
import { RedDePruebas } from './pruebas/RedDePruebas.ts'

const MAC = '00:1a:2b:3c:4d:5e'
const ticket = (texto: string) => new TextEncoder().encode(texto)

let dirDatos: string
let red: RedDePruebas

beforeEach(async () => {
  dirDatos = await mkdtemp(join(tmpdir(), 'tavrix-prueba-'))
  red = new RedDePruebas()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  // Only the clock that limits jobs and searches stands still.
  vi.useFakeTimers({ toFake: ['performance'] })
})

afterEach(async () => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  for (const lugar of red.impresoras.keys()) red.desenchufar(lugar)
  await rm(dirDatos, { recursive: true })
})

/**
 * Each call builds a new `configurar` over the same `dirDatos`, so a second instance has to learn
 * from the file what the first one found out.
 */
function abrir(equipo = red.equipo()) {
  const impresion = configurar({ dirDatos, equipo })
  return {
    ...impresion,
    imprimir: (destino: unknown, datos: unknown = ticket('x')) =>
      impresion.imprimir(destino, datos, { instaladas: ['Caja'] }),
  }
}

const memoria = async () => JSON.parse(await readFile(join(dirDatos, 'impresoras-red.json'), 'utf8'))

describe('destinations', () => {
  const SIN_IP = 'La impresora de red no tiene una IP válida.'
  const ajena = (host: string) =>
    `La impresora de red debe tener una IP de tu red local (192.168.x.x, 10.x.x.x o 172.16-31.x.x), no ${host}.`
  const puerto = (port: number) =>
    `El puerto de la impresora de red debe ser de 9100 a 9109 (casi siempre 9100), no ${port}.`

  // Covers both ends of the port range and of 172.16-31. A name passes here without a lookup; its
  // address is judged when a job is printed.
  test.each([
    ['red:192.168.1.50', '192.168.1.50', 9100],
    ['red:10.0.0.7:9109', '10.0.0.7', 9109],
    ['red:172.16.0.1', '172.16.0.1', 9100],
    ['red:172.31.255.255', '172.31.255.255', 9100],
    ['red:cocina.local:9101', 'cocina.local', 9101],
  ])('%s is a printer in the network', (destino, host, port) => {
    expect(leerRed(destino)).toEqual({ host, port })
    expect(destinoRedValido(host, port)).toBe(true)
  })

  test.each([
    ['red:192.168.1.50:9110', puerto(9110)],
    ['red:192.168.1.50:80', puerto(80)],
    ['red:192.168.1.50:0', SIN_IP],
    ['red:192.168.1.50:', SIN_IP],
    ['red:192.168.1.50:abc', SIN_IP],
    ['red:192.168.1.50:0x238c', SIN_IP],
    ['red:192.168.1.50:65536', SIN_IP],
    ['red:8.8.8.8', ajena('8.8.8.8')],
    ['red:127.0.0.1', ajena('127.0.0.1')],
    ['red:169.254.1.1', ajena('169.254.1.1')],
    ['red:172.15.0.1', ajena('172.15.0.1')],
    ['red:172.32.0.1', ajena('172.32.0.1')],
    ['red:192.168.01.5', ajena('192.168.01.5')],
    ['red:192.168.1.256', SIN_IP],
    ['red:1.2.3', SIN_IP],
    ['red:', SIN_IP],
    ['red: 192.168.1.50', SIN_IP],
    ['red:[fe80::1]:9100', SIN_IP],
    ['red:cocina.', SIN_IP],
    [`red:${'a'.repeat(64)}`, SIN_IP],
  ])('%s is refused', (destino, mensaje) => {
    // Given an `Error`, `toThrow` compares the whole message; a string would accept any message
    // that contains it.
    expect(() => leerRed(destino)).toThrow(new Error(mensaje))
  })
})

test('a job is judged before anything is sent', async () => {
  await red.enchufar('192.168.1.50:9100', MAC)
  const { imprimir } = abrir()
  // The lengths sit at the edge: 301 characters count as no printer, while 300 pass that check and
  // are quoted cut to 80. 'Caja ' keeps its space, although the network destination further down
  // is trimmed.
  const rechazos: [unknown, unknown, string][] = [
    [undefined, ticket('x'), 'Falta la impresora.'],
    ['  ', ticket('x'), 'Falta la impresora.'],
    ['x'.repeat(301), ticket('x'), 'Falta la impresora.'],
    ['red:192.168.1.50', [120], 'No hay nada que imprimir.'],
    ['red:192.168.1.50', new Uint8Array(MAX_BYTES + 1), 'El ticket es demasiado grande.'],
    ['red:8.8.8.8', ticket('x'), expect.stringContaining('red local')],
    ['Caja ', ticket('x'), 'La impresora "Caja " no está instalada en esta computadora.'],
    ['y'.repeat(300), ticket('x'), `La impresora "${'y'.repeat(80)}" no está instalada en esta computadora.`],
    ['Caja', ticket('x'), 'Las impresoras instaladas solo se usan en Windows.'],
  ]
  for (const [destino, datos, message] of rechazos) {
    await expect(imprimir(destino, datos)).rejects.toMatchObject({ message })
  }
  expect(red.intentos).toEqual([])

  const grande = new Uint8Array(MAX_BYTES).fill(120)
  expect(await imprimir(' red:192.168.1.50 ', grande)).toEqual({
    host: '192.168.1.50',
    port: 9100,
    movida: false,
  })
  // The text is decoded as latin1, one character per byte, so its length is the byte count.
  expect(red.salieron().map(({ texto }) => texto.length)).toEqual([MAX_BYTES])
})

test('sixty jobs come out within ten seconds, and what was refused before counts for nothing', async () => {
  const { imprimir } = abrir()
  // Nothing is plugged in, so an admitted job fails at once, and its message tells whether the
  // limit let it through.
  const probar = () => imprimir('red:192.168.1.50').catch((causa: Error) => causa.message)
  // This refusal takes no place in the limit, so only the next job counts at 0 ms. At 9,999 ms, 59
  // of the sixty fill the remaining places and the last is turned away. At 10,000 ms the first job
  // leaves the window and one place is free; had the job turned away counted, there would be none.
  await expect(imprimir('red:8.8.8.8')).rejects.toThrow()
  await probar()
  vi.advanceTimersByTime(9_999)
  const demas = await Promise.all(Array.from({ length: 60 }, probar))
  const SIN_CONTESTAR = 'La comandera 192.168.1.50:9100 no contesta.'
  expect(demas.filter((mensaje) => mensaje === SIN_CONTESTAR)).toHaveLength(59)
  expect(demas.at(-1)).toBe('Demasiadas impresiones seguidas; espera unos segundos.')
  vi.advanceTimersByTime(1)
  expect(await probar()).toBe(SIN_CONTESTAR)
  expect(await probar()).toBe('Demasiadas impresiones seguidas; espera unos segundos.')
})

test('a printer that takes nothing, or whose name leads nowhere or out of the house, fails the job', async () => {
  const esperas: number[] = []
  const mudo = { ...red.equipo(), conectar: () => new SocketMudo(esperas) }
  await expect(abrir(mudo).imprimir('red:192.168.1.50')).rejects.toThrow(
    'La comandera 192.168.1.50:9100 no contesta.',
  )
  // One entry only: a timeout is not a refused connection, so `enviar` does not try again, and
  // with no MAC address remembered there is no search either.
  expect(esperas).toEqual([7_000])

  const { imprimir } = abrir()
  await expect(imprimir('red:cocina.local')).rejects.toThrow(
    'La comandera cocina.local:9100 no contesta (no se encontró ese nombre).',
  )
  red.nombres.set('cocina.local', '203.0.113.5')
  await expect(imprimir('red:cocina.local')).rejects.toThrow(
    'La comandera cocina.local no está en tu red local (203.0.113.5).',
  )
  red.nombres.set('cocina.local', '192.168.1.50')
  await expect(imprimir('red:cocina.local')).rejects.toThrow('La comandera cocina.local:9100 no contesta.')
  await red.enchufar('192.168.1.50:9100', MAC)
  expect(await imprimir('red:cocina.local')).toMatchObject({ host: 'cocina.local', movida: false })
})

test('a printer that is busy with another till gets the ticket as soon as it listens again', async () => {
  const salieron: string[] = []
  // Serves one connection at a time: it stops listening on the first and listens on the same port
  // again 50 ms after that one closes. Tills refused meanwhile call again every 250 ms. As the
  // fake clock stands still, their two-second limit never runs out here.
  const impresora = createServer((conexion) => {
    impresora.close()
    conexion.on('data', (trozo) => salieron.push(String(trozo)))
    conexion.on('close', () => setTimeout(() => impresora.listen(port, '127.0.0.1'), 50))
  })
  await once(impresora.listen(0, '127.0.0.1'), 'listening')
  const { port } = impresora.address() as AddressInfo
  const cajas = ['una', 'otra', 'tercera'].map((texto) =>
    abrir({ ...red.equipo(), conectar: () => connect(port, '127.0.0.1') }).imprimir(
      'red:192.168.1.50',
      ticket(texto),
    ),
  )
  await Promise.all(cajas)
  expect(salieron.toSorted()).toEqual(['otra', 'tercera', 'una'])
  // If the server were closed before the last 50 ms timer fired, that timer's `listen` would open
  // it again.
  await vi.waitFor(() => expect(impresora.listening).toBe(true))
  impresora.close()
})

/** Is never connected, and waits a thousandth of the time. */
class SocketMudo extends Socket {
  readonly #esperas: number[]

  constructor(esperas: number[]) {
    super()
    this.#esperas = esperas
  }

  override setTimeout(ms: number, alVencer?: () => void): this {
    // Records the time asked for, so tests can check the real limit while 7,000 ms pass in 7.
    this.#esperas.push(ms)
    return super.setTimeout(ms / 1000, alVencer)
  }
}

test('a printer that was given another address goes on printing, there and back', async () => {
  const { imprimir } = abrir()
  const destino = 'red:192.168.1.50'
  await red.enchufar('192.168.1.50:9100', MAC)
  // This one answers too, but with another MAC address, so the search must not settle for whoever
  // answers.
  await red.enchufar('192.168.1.60:9100', 'aa:aa:aa:aa:aa:aa')
  expect(await imprimir(destino, ticket('uno'))).toEqual({ host: '192.168.1.50', port: 9100, movida: false })
  // `imprimir` does not wait for the MAC address to be learnt, and without it the move below could
  // not be traced.
  await vi.waitFor(async () => expect((await memoria()).macs).toEqual({ '192.168.1.50:9100': MAC }))

  red.desenchufar('192.168.1.50:9100')
  await red.enchufar('192.168.1.77:9100', MAC)
  const enOtroLugar = { host: '192.168.1.77', port: 9100, movida: true }
  expect(await imprimir(destino, ticket('dos'))).toEqual(enOtroLugar)
  expect((await memoria()).movidas).toEqual({ '192.168.1.50:9100': '192.168.1.77' })

  red.intentos.length = 0
  expect(await imprimir(destino, ticket('tres'))).toEqual(enOtroLugar)
  // A new instance knows the move from the file. Both jobs go straight to .77 without trying .50
  // first.
  expect(await abrir().imprimir(destino, ticket('cuatro'))).toEqual(enOtroLugar)
  expect(red.intentos).toEqual(['192.168.1.77:9100', '192.168.1.77:9100'])

  red.desenchufar('192.168.1.77:9100')
  await red.enchufar('192.168.1.50:9100', MAC)
  // The last search is still valid and says .77, where the ticket may be half out: nobody prints it there again.
  red.intentos.length = 0
  await expect(imprimir(destino)).rejects.toThrow('La comandera 192.168.1.77:9100 no contesta.')
  expect(red.intentos).toEqual(['192.168.1.77:9100'])
  // At 10,000 ms the old result is no longer reused. The job fails at .77, a fresh search finds
  // the MAC address at .50, and as that is the configured address, the remembered move is dropped.
  vi.advanceTimersByTime(10_000)
  expect(await imprimir(destino, ticket('cinco'))).toEqual({
    host: '192.168.1.50',
    port: 9100,
    movida: false,
  })
  expect((await memoria()).movidas).toEqual({})
  expect(red.salieron().map(({ lugar, texto }) => `${texto} ${lugar}`)).toEqual([
    'uno 192.168.1.50:9100',
    'dos 192.168.1.77:9100',
    'tres 192.168.1.77:9100',
    'cuatro 192.168.1.77:9100',
    'cinco 192.168.1.50:9100',
  ])
})

test('a damaged memory counts as empty, and one that leads out of the house is not followed', async () => {
  const archivo = join(dirDatos, 'impresoras-red.json')
  await red.enchufar('192.168.1.50:9100', MAC)
  await writeFile(archivo, '{"macs": {"192.168.1.50:9100": "')
  await abrir().imprimir('red:192.168.1.50')
  await vi.waitFor(async () =>
    expect(await memoria()).toEqual({ macs: { '192.168.1.50:9100': MAC }, movidas: {} }),
  )

  await writeFile(archivo, JSON.stringify({ macs: null, movidas: { '192.168.1.50:9100': '203.0.113.5' } }))
  expect(await abrir().imprimir('red:192.168.1.50')).toMatchObject({ host: '192.168.1.50' })
})

describe('the search', () => {
  test('lists what answers in each own network, once for all who ask', async () => {
    await red.enchufar('192.168.1.77:9100', MAC)
    await red.enchufar('192.168.1.9:9100', null)
    await red.enchufar('10.0.0.200:9100', 'aa:bb:cc:dd:ee:ff')
    const propias = ['127.0.0.1', '203.0.113.5', '192.168.1.10', '192.168.1.11', '10.0.0.5']
    const { buscarEnRed } = abrir(red.equipo(propias))

    const [halladas, lasMismas] = await Promise.all([buscarEnRed(), buscarEnRed()])
    expect(halladas).toEqual([
      { host: '10.0.0.200', port: 9100, mac: 'aa:bb:cc:dd:ee:ff', red: '10.0.0' },
      { host: '192.168.1.9', port: 9100, mac: null, red: '192.168.1' },
      { host: '192.168.1.77', port: 9100, mac: MAC, red: '192.168.1' },
    ])
    // Each network has 254 candidates less the own address, which makes 253; the two simultaneous
    // requests did not double that.
    expect(red.intentos).toHaveLength(2 * 253)
    expect(red.intentos).toContain('192.168.1.11:9100')
    expect(red.intentos).not.toContain('192.168.1.10:9100')

    vi.advanceTimersByTime(9_999)
    expect(await buscarEnRed()).toBe(lasMismas)
    expect(await buscarEnRed({ port: 9110 })).toEqual([])
    expect(red.intentos).toHaveLength(2 * 253)
    vi.advanceTimersByTime(1)
    await buscarEnRed()
    expect(red.intentos).toHaveLength(4 * 253)
  })

  test('waits for nobody who keeps silent', async () => {
    const esperas: number[] = []
    let aLaVez = 0
    let maximo = 0
    const conectar = () => {
      maximo = Math.max(maximo, ++aLaVez)
      return new SocketMudo(esperas).once('close', () => aLaVez--)
    }
    expect(await abrir({ ...red.equipo(), conectar }).buscarEnRed()).toEqual([])
    expect(new Set(esperas)).toEqual(new Set([450]))
    expect(esperas).toHaveLength(253)
    // Each of the 64 workers waits for one socket, but `close` comes after `destroy()`, so a
    // worker may open its next socket before the previous one is counted out.
    expect(maximo).toBeLessThanOrEqual(64 * 2)
  })
})

test('the table of MAC addresses is read as each system prints it', () => {
  // Windows prints dashes, capitals and CRLF; macOS drops leading zeros, so 0 and 5 must become 00
  // and 05. Broadcast, incomplete and all-zero entries identify no printer and are left out.
  const tabla = `
Interface: 192.168.1.10 --- 0x5\r
  Internet Address      Physical Address      Type\r
  192.168.1.50          00-1A-2B-3C-4D-5E     dynamic\r
  192.168.1.255         ff-ff-ff-ff-ff-ff     static\r
? (192.168.1.51) at 0:1a:2b:3c:4d:5 on en0 ifscope [ethernet]
? (192.168.1.52) at 00:1a:2b:3c:4d:52 [ether] on eth0
? (192.168.1.53) at <incomplete> on eth0
? (192.168.1.54) at 00:00:00:00:00:00 [ether] on eth0
`
  expect(Object.fromEntries(parsearArp(tabla))).toEqual({
    '192.168.1.50': '00:1a:2b:3c:4d:5e',
    '192.168.1.51': '00:1a:2b:3c:4d:05',
    '192.168.1.52': '00:1a:2b:3c:4d:52',
  })
})
