import { type ClientRequest, request } from 'node:http'
import { request as requestSeguro } from 'node:https'
import { Hono, type MiddlewareHandler } from 'hono'
import { WebSocket } from 'ws'
import { esDeEstaMaquina } from './ajustes.ts'

/** Answers how a request got here, so that the server can ask itself from outside. */
const CAMINO_DE_ENTRADA = '/healthz/entrada'

interface Llegada {
  readonly host: string
  /** Whether whoever stands in front says for whom it asks, and whether the way there was encrypted. */
  readonly direccion: boolean
  readonly cifrada: boolean
}

export const rutasDeEntrada = new Hono().all(CAMINO_DE_ENTRADA, (c) =>
  c.json({
    host: c.req.header('host') ?? '',
    direccion: c.req.header('x-forwarded-for') !== undefined,
    cifrada: c.req.header('x-forwarded-proto') === 'https',
  } satisfies Llegada),
)

/** Without a public address of its own the server sends people to this machine, wherever they are. */
export function avisarSinSitio(): MiddlewareHandler {
  let avisado = false
  return (c, seguir) => {
    const { hostname } = new URL(c.req.url)
    if (!avisado && !esDeEstaMaquina(hostname) && /\.(?!local$)[a-z][a-z\d-]+$/.test(hostname)) {
      console.error(
        'Somebody comes by a public address, and links in letters lead to localhost: name it in SITIO.',
      )
      avisado = true
    }
    return seguir()
  }
}

const PLAZO_MS = 8_000
/** As large as a video that a restaurant may put on its site. */
const SUBIDA_MAYOR = 95_000_000

/**
 * Goes to the public address as a browser does, and tells what the proxy there leaves out: nobody sees it at the pages,
 * which open all the same.
 */
export async function revisarEntrada(sitio: URL, clavePublica: string): Promise<readonly string[]> {
  const url = new URL(CAMINO_DE_ENTRADA, sitio)
  let llegada: Llegada
  try {
    const respuesta = await fetch(url, { redirect: 'error', signal: AbortSignal.timeout(PLAZO_MS) })
    llegada = (await respuesta.json()) as Llegada
  } catch (causa) {
    const { code, message } = Object(Object(causa).cause ?? causa) as NodeJS.ErrnoException
    return [`it does not lead here, seen from this machine (${code ?? message})`]
  }
  const [conCanales, conSubidas] = await Promise.all([abreCanal(sitio, clavePublica), dejaSubir(url)])
  const faltas: readonly (readonly [boolean, string])[] = [
    [llegada.host !== sitio.host, 'the proxy does not pass the header Host on: restaurants are not found'],
    [!llegada.direccion, 'the proxy does not send X-Forwarded-For: limits by address are off'],
    [
      sitio.protocol === 'https:' && !llegada.cifrada,
      'the proxy does not send X-Forwarded-Proto: pages name themselves without encryption',
    ],
    [!conCanales, 'the proxy does not pass websockets on: screens do not hear of new orders'],
    [!conSubidas, 'the proxy refuses uploads of 95 MB, which videos have'],
  ]
  return faltas.filter(([falta]) => falta).map(([, texto]) => texto)
}

function abreCanal(sitio: URL, clavePublica: string): Promise<boolean> {
  const url = new URL(`/realtime/v1/websocket?vsn=1.0.0&apikey=${clavePublica}`, sitio)
  url.protocol = sitio.protocol === 'https:' ? 'wss:' : 'ws:'
  return new Promise((listo) => {
    const canal = new WebSocket(url, { handshakeTimeout: PLAZO_MS })
    canal.once('open', () => {
      listo(true)
      canal.terminate()
    })
    canal.once('error', () => listo(false))
  })
}

/** Announces a large upload without sending any of it. */
function dejaSubir(url: URL): Promise<boolean> {
  return new Promise((listo) => {
    const opciones = {
      method: 'POST',
      timeout: PLAZO_MS,
      headers: { 'content-length': SUBIDA_MAYOR, expect: '100-continue' },
    }
    const pedido: ClientRequest =
      url.protocol === 'https:' ? requestSeguro(url, opciones) : request(url, opciones)
    const terminar = (deja: boolean) => {
      listo(deja)
      pedido.destroy()
    }
    pedido.once('continue', () => terminar(true))
    pedido.once('response', ({ statusCode }) => terminar(statusCode !== 413))
    pedido.once('timeout', () => terminar(true))
    pedido.once('error', () => terminar(true))
    pedido.flushHeaders()
  })
}

const RONDA_MS = 60_000
const RONDAS_ENTRE_BUENAS = 60

/** Says in the log what is wrong with the public address, whenever that changes. Gives the function that ends it. */
export function vigilarEntrada(sitio: URL, clavePublica: string): () => void {
  let dicho: string | null = null
  let descansos = 0
  const revisar = async () => {
    if (descansos-- > 0) return
    const faltas = await revisarEntrada(sitio, clavePublica)
    if (faltas.length === 0) descansos = RONDAS_ENTRE_BUENAS
    const texto = faltas.map((falta) => `${sitio.origin}: ${falta}.`).join('\n')
    if (texto === dicho) return
    console.error(texto || `${sitio.origin} opens as it should.`)
    dicho = texto
  }
  void revisar()
  const reloj = setInterval(revisar, RONDA_MS).unref()
  return () => clearInterval(reloj)
}
