// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fijarSucursalActual } from '@/core/empresa/sucursalActual.ts'
import { codificarCp858 } from '@/printing/escpos/codificarCp858.ts'
import { paginaIdentificacion } from '@/printing/escpos/paginaIdentificacion.ts'
import {
  elegirImpresoraCocina,
  impresoraCocina,
  impresoraCocinaOTicket,
  LA_DE_TICKETS,
} from '@/printing/impresoraCocina.ts'
import { elegirImpresoraTicket, impresoraTicket } from '@/printing/impresoraTicket.ts'
import { imprimirComanda } from '@/printing/imprimirComanda.ts'
import { leerDestinoRed } from '@/printing/leerDestinoRed.ts'
import { leerPapel, textoDe } from '@/printing/pruebas/leerPapel.ts'
import { etiquetaDestino } from '@/printing/transporte/etiquetaDestino.ts'
import { imprimirBytes } from '@/printing/transporte/imprimirBytes.ts'
import { imprimirTextoComanda } from '@/printing/transporte/imprimirTextoComanda.ts'
import { listarImpresoras } from '@/printing/transporte/listarImpresoras.ts'

/**
 * One message from the page to QZ Tray. The one that hands over the certificate has no `call`, so
 * the named fields are optional and the rest stays `unknown`.
 */
interface Mensaje {
  readonly uid?: string
  readonly call?: string
  readonly params?: { readonly printer?: object }
  readonly [otro: string]: unknown
}

/** QZ Tray on the second of its ports, as a page hears it. */
class QzFingido {
  /**
   * The stub replaces the whole `WebSocket` global, so its constant has to exist here too; 1 is
   * the standard's number for an open socket.
   */
  static readonly OPEN = 1
  /**
   * The socket that opened last, kept so that a test can close it from QZ Tray's side.
   */
  static abierto: QzFingido | null = null
  static recibidos: Mensaje[] = []
  /**
   * The error with which `print` calls are answered; null lets them succeed.
   */
  static fallo: string | null = null
  readyState = 0
  onopen = () => {}
  onerror = () => {}
  onclose = () => {}
  onmessage = (_evento: { data: string }) => {}

  constructor(direccion: string) {
    // The outcome waits for a timer because the page can only set its handlers once the
    // constructor has returned.
    setTimeout(() => {
      // An address with another port fails, so the page has to go on to the next one before it
      // gets a connection.
      if (!direccion.endsWith(':8283')) return this.onerror()
      this.readyState = QzFingido.OPEN
      QzFingido.abierto = this
      this.onopen()
    })
  }
  send(texto: string) {
    const mensaje: Mensaje = JSON.parse(texto)
    QzFingido.recibidos.push(mensaje)
    // Only `print` takes the prepared failure; listing printers still works while it is set.
    const error = mensaje.call === 'print' ? QzFingido.fallo : null
    const result = mensaje.call === 'printers.find' ? ['EPSON', 'HP'] : null
    // The answer repeats the `uid` of its request, since two requests can be waiting on the same
    // socket, and it arrives later, as from a real one.
    setTimeout(() =>
      this.onmessage({ data: JSON.stringify({ uid: mensaje.uid, ...(error ? { error } : { result }) }) }),
    )
  }
  close() {
    // 3 is the standard's number for a closed socket. It is set before `onclose`, so a handler
    // that looks at the state finds it closed.
    this.readyState = 3
    this.onclose()
  }
}

beforeEach(() => {
  vi.stubGlobal('WebSocket', QzFingido)
  QzFingido.recibidos = []
  QzFingido.fallo = null
})
afterEach(() => {
  // The page's connection is kept in a module variable and outlives a test. Closing the socket
  // ends it, so the next test opens its own and its messages begin with the certificate.
  QzFingido.abierto?.close()
  vi.unstubAllGlobals()
  localStorage.clear()
  fijarSucursalActual(null)
})

test('prints through QZ Tray, and finds it again after it was closed', async () => {
  // Two listings start while nothing is connected. They share one opening, which is why a single
  // certificate message comes before both `printers.find` calls below.
  expect(await Promise.all([listarImpresoras(), listarImpresoras()])).toEqual([
    ['EPSON', 'HP'],
    ['EPSON', 'HP'],
  ])
  QzFingido.abierto?.close()
  await imprimirTextoComanda('red:10.0.0.7', 'Año\x1d')
  await imprimirBytes('EPSON', Uint8Array.of(0x1b, 0x40, 0xff))
  // Without the app's bridge or a certificate of the platform, the signer gives an empty signature
  // and a null certificate.
  const sinFirma = { signature: '', signAlgorithm: 'SHA512', timestamp: expect.any(Number) }
  const dato = { type: 'raw', format: 'command' }
  // The second certificate message proves the reconnection after `close()`. The bytes 1b 40 ff
  // travel as base64 `G0D/`, while text goes plain with its encoding named in the options.
  expect(QzFingido.recibidos.map(({ uid: _, ...mensaje }) => mensaje)).toEqual([
    { certificate: null, timestamp: expect.any(Number) },
    { call: 'printers.find', params: {}, ...sinFirma },
    { call: 'printers.find', params: {}, ...sinFirma },
    { certificate: null, timestamp: expect.any(Number) },
    {
      call: 'print',
      params: {
        printer: { host: '10.0.0.7', port: 9100 },
        options: { encoding: 'CP858' },
        data: [{ ...dato, flavor: 'plain', data: 'Año\x1d' }],
      },
      ...sinFirma,
    },
    {
      call: 'print',
      params: {
        printer: { name: 'EPSON' },
        options: {},
        data: [{ ...dato, flavor: 'base64', data: 'G0D/' }],
      },
      ...sinFirma,
    },
  ])
})

test('the cash-register app signs what QZ Tray prints, word for word', async () => {
  const firmadas: string[] = []
  // This bridge signs but has neither `imprimir` nor `impresoras`, so `puenteImpresion()` gives
  // null and the ticket goes through QZ Tray, while the key is still the app's.
  vi.stubGlobal('tavrixCaja', {
    esCaja: true,
    certificadoQz: async () => 'CERTIFICADO',
    // `push` returns the new length, so the first signature reads `firma 1`, and the signed text
    // is kept for the comparison.
    firmarQz: async (peticion: string) => `firma ${firmadas.push(peticion)}`,
  })
  await imprimirTextoComanda('EPSON', 'hola')
  const [certificado, impresion] = QzFingido.recibidos
  expect(certificado).toMatchObject({ certificate: 'CERTIFICADO' })
  expect(impresion).toMatchObject({ ...JSON.parse(firmadas[0] ?? ''), signature: 'firma 1' })
})

test('says what is wrong: the printer, its address, or that nothing prints here', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  // The same refusal is worded in two ways: a network printer gets its address and advice around
  // it, a named printer passes it on bare, which the anchored pattern checks.
  QzFingido.fallo = 'Connection refused'
  await expect(imprimirTextoComanda('red:10.0.0.7:9101', 'x')).rejects.toThrow(
    'La comandera 10.0.0.7:9101 no contesta. Revisa que la comandera esté encendida y en la misma red Wi-Fi que esta computadora. (Connection refused)',
  )
  await expect(imprimirTextoComanda('EPSON', 'x')).rejects.toThrow(/^Connection refused$/)
  await expect(imprimirTextoComanda('red:8.8.8.8', 'x')).rejects.toThrow('no tiene una IP válida')
  QzFingido.abierto?.close()
  vi.stubGlobal(
    'WebSocket',
    class extends QzFingido {
      /**
       * Ignores the address it is given and passes on one without the expected port, so every
       * attempt to connect fails.
       */
      constructor() {
        super('wss://nadie')
      }
    },
  )
  await expect(imprimirTextoComanda('red:10.0.0.7', 'x')).rejects.toThrow('No se pudo conectar a QZ Tray')
  // Listing turns the same failure into an empty list, where printing rejects.
  expect(await listarImpresoras()).toEqual([])
})

test('only printers inside the house are reached by an address; all else is the name of one', () => {
  // Destination, host, port and label. Without a port 9100 is assumed and left out of the label;
  // 9101 is written out.
  const deRed: [string, string, number, string][] = [
    ['red:192.168.1.50', '192.168.1.50', 9100, 'Red 192.168.1.50'],
    ['red:172.31.0.1:9101', '172.31.0.1', 9101, 'Red 172.31.0.1:9101'],
    ['red:impresora-cocina', 'impresora-cocina', 9100, 'Red impresora-cocina'],
  ]
  for (const [destino, host, port, etiqueta] of deRed) {
    expect(leerDestinoRed(destino)).toEqual({ host, port })
    expect(etiquetaDestino(destino)).toBe(etiqueta)
  }
  const ajenos = ['127.0.0.1', '172.32.0.1', '8.8.8.8', '192.168.01.5', '192.168.1', 'a..b', '-a', 'a b', '']
  const sinPuerto = ['192.168.1.50:', '192.168.1.50:9110', '192.168.1.50:22']
  for (const destino of ['EPSON TM', ...[...ajenos, ...sinPuerto].map((host) => `red:${host}`)]) {
    expect(leerDestinoRed(destino), destino).toBeNull()
    expect(etiquetaDestino(destino)).toBe(destino)
  }
})

test('texts lie in the code page that printers are set to', () => {
  // One byte for each character: ñ is a4 and € is d5 in this code page.
  expect([...codificarCp858('Año €5')]).toEqual([0x41, 0xa4, 0x6f, 0x20, 0xd5, 0x35])
  // Characters without a place in the code page become 3f, a question mark; the non-breaking space
  // has its own byte, ff.
  expect([...codificarCp858('“ƒ”☕\u00a0')]).toEqual([0x3f, 0x3f, 0x3f, 0x3f, 0xff])
  const papel = leerPapel(codificarCp858(`${paginaIdentificacion('192.168.1.50')}\n`), 576)
  expect(textoDe(papel)[1]).toBe('192.168.1.50')
})

test('each branch has its own printers on this device', async () => {
  // Chosen while no branch is set, this printer serves the branches that have not chosen one of
  // their own.
  elegirImpresoraTicket('De antes')
  fijarSucursalActual('centro')
  expect(impresoraTicket()).toBe('De antes')
  elegirImpresoraTicket('EPSON')
  expect([impresoraCocina(), impresoraCocinaOTicket()]).toEqual([null, 'EPSON'])
  const oyente = vi.fn()
  window.addEventListener('tavrix:impresora-cocina', oyente)
  elegirImpresoraCocina('Cocina')
  fijarSucursalActual('sur')
  expect([impresoraTicket(), impresoraCocina()]).toEqual(['De antes', null])
  fijarSucursalActual('centro')
  expect(impresoraCocinaOTicket()).toBe('Cocina')
  // Choosing the ticket printer for the kitchen stores a reference, not a name, so the answer is
  // again the branch's `EPSON`.
  elegirImpresoraCocina(LA_DE_TICKETS)
  expect(impresoraCocinaOTicket()).toBe('EPSON')
  // One event for each of the two kitchen choices; changing branch sends none.
  expect(oyente).toHaveBeenCalledTimes(2)
})

test('a kitchen ticket without a printer or without dishes says which is missing', async () => {
  // Lacks both printer and dishes: the missing printer is reported first, and the dishes only once
  // a printer is given.
  const vacia = { folio: 'A', tipo: 'mesa', mesa: '1', mesero: null, creadoEn: '', items: [] } as const
  expect(await imprimirComanda(vacia)).toEqual({
    ok: false,
    error: 'No hay impresora de cocina ni de tickets seleccionada.',
  })
  expect(await imprimirComanda(vacia, { impresora: 'EPSON' })).toEqual({
    ok: false,
    error: 'La comanda no tiene platillos.',
  })
  expect(QzFingido.recibidos).toEqual([])
})
