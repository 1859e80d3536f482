import { type Browser, chromium } from '@playwright/test'
import { encontrarChromium } from './chromium.ts'

/** What a first visit to a page costs a cheap phone on a thin line. */
export interface Visita {
  /** Until the page's largest part stands there. */
  readonly pintadaMs: number
  /** The tasks that keep the phone from answering a finger. */
  readonly ocupadoMs: number
  /** How far things moved under the reader's eyes. */
  readonly saltos: number
  readonly peticiones: number
  readonly kilos: number
  /** How many times scripts were asked for that only earlier ones told of. */
  readonly oleadas: number
}

const visitas = 3
const bytesPorSegundo = 1_600_000 / 8

/** The best of some first visits to each page. The pages take turns, so that a busy machine holds up all alike. */
export async function medirPaginas(direcciones: readonly string[]): Promise<Visita[]> {
  const executablePath = encontrarChromium()
  if (!executablePath) throw new Error('There is no Chromium to measure with.')
  const args = ['--host-resolver-rules=MAP * ~NOTFOUND , EXCLUDE *.localhost']
  const navegador = await chromium.launch({ executablePath, args })
  const mejores: Visita[] = []
  for (let vez = 0; vez < visitas; vez++) {
    for (const [lugar, direccion] of direcciones.entries()) {
      const visita = await visitar(navegador, direccion)
      const mejor = mejores[lugar] ?? visita
      mejores[lugar] = {
        ...visita,
        pintadaMs: Math.min(visita.pintadaMs, mejor.pintadaMs),
        ocupadoMs: Math.min(visita.ocupadoMs, mejor.ocupadoMs),
      }
    }
  }
  await navegador.close()
  return mejores
}

async function visitar(navegador: Browser, direccion: string): Promise<Visita> {
  const contexto = await navegador.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    serviceWorkers: 'block',
  })
  const pagina = await contexto.newPage()
  const telefono = await contexto.newCDPSession(pagina)
  await telefono.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  await telefono.send('Network.enable')
  await telefono.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 150,
    downloadThroughput: bytesPorSegundo,
    uploadThroughput: bytesPorSegundo,
  })
  let bytes = 0
  telefono.on('Network.loadingFinished', ({ encodedDataLength }) => {
    bytes += encodedDataLength
  })
  const respuesta = await pagina.goto(direccion)
  if (!respuesta?.ok()) throw new Error(`${direccion} answered ${respuesta?.status()}`)
  await pagina.waitForLoadState('networkidle')
  // What the client still does with a long page.
  await pagina.waitForTimeout(3_000)
  const tiempos = await pagina.evaluate<Omit<Visita, 'kilos'>>(leerTiempos)
  await contexto.close()
  return { ...tiempos, kilos: bytes / 1024 }
}

/** Runs in the page, whose types this program does not know. */
const leerTiempos = `(async () => {
  const entradas = (type) =>
    new Promise((listas) => {
      new PerformanceObserver((lista) => listas(lista.getEntries())).observe({ type, buffered: true })
      setTimeout(listas, 300, [])
    })
  const sumar = async (type, campo) => (await entradas(type)).reduce((suma, una) => suma + una[campo], 0)
  const recursos = performance.getEntriesByType('resource')
  const guiones = recursos.filter(({ name }) => name.endsWith('.js'))
  let [oleadas, hasta] = [0, 0]
  for (const { startTime } of guiones.toSorted((uno, otro) => uno.startTime - otro.startTime)) {
    if (startTime < hasta) continue
    oleadas++
    hasta = Math.min(...guiones.filter((uno) => uno.startTime >= startTime).map((uno) => uno.responseEnd))
  }
  return {
    pintadaMs: (await entradas('largest-contentful-paint')).at(-1)?.startTime ?? NaN,
    ocupadoMs: await sumar('longtask', 'duration'),
    saltos: await sumar('layout-shift', 'value'),
    peticiones: recursos.length + 1,
    oleadas,
  }
})()`
