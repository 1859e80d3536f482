import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { type Aviso, type Cartero, type Entrega, llamarCartero, SIN_CONFIGURAR } from '../_comun/push.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

interface Tanda {
  readonly desde: string
  readonly tokens: readonly string[]
}

const TITULO_MAXIMO = 60
const TEXTO_MAXIMO = 160
/** Most hold for the day. */
const HORAS_DE_PROMOCION = 12
const POR_TANDA = 200
const A_LA_VEZ = 50
/** After so many phones in a row the service is down. One alone may never get its answer, and must not hold up the rest. */
const FALLAS_SEGUIDAS = 10
/** Whoever waits for the answer hangs up after 20 seconds, and a batch may still be on its way at this moment. */
const LIMITE_MS = 8_000

// Sends a notice to the phones of the restaurant's customers. `envio` is the campaign's id: told of again, it goes on where
// it was cut short. `faltan` says that there is more than one call can do.
servir(async (peticion) => {
  const cuerpo = await leerCuerpo(peticion)
  const de = (nombre: string) => (typeof cuerpo[nombre] === 'string' ? cuerpo[nombre].trim() : '')
  const [titulo, texto, ruta] = [de('title'), de('body'), de('url') || '/']
  if (!titulo || !texto) throw new Rechazo('Escribe el título y el mensaje')
  if (titulo.length > TITULO_MAXIMO || texto.length > TEXTO_MAXIMO) {
    throw new Rechazo('Ese texto es demasiado largo')
  }
  // The app opens this on the restaurant's site; an address of another one would be opened there just the same.
  if (!/^\/(?![/\\])/.test(ruta)) throw new Rechazo('Esa página no es del sitio')
  const p_branch = leerSucursal(cuerpo.target)
  const p_company = await respuestaDe<string>(comoQuienLlama(peticion).rpc('push_permitir', { p_branch }))

  const cartero = await llamarCartero()
  const servicio = comoServicio()
  const p_campaign = de('envio') || crypto.randomUUID()
  const fin = Date.now() + LIMITE_MS
  while (true) {
    const { desde, tokens } = await respuestaDe<Tanda>(
      servicio.rpc('push_siguientes', { p_company, p_campaign, p_branch, p_cuantos: POR_TANDA }),
    )
    const entregas = await repartir(cartero, tokens, {
      titulo,
      texto,
      ruta,
      clave: p_campaign,
      horas: HORAS_DE_PROMOCION,
    })
    const hechos = tokens.slice(0, entregas.length)
    const muertos = hechos.filter((_, lugar) => entregas[lugar] === 'muerto')
    const entregados = entregas.filter((entrega) => entrega === 'entregado').length
    // None of the first phones: they are not at fault, and the campaign begins when that is mended.
    if (!desde && tokens.length > 0 && entregados + muertos.length === 0) throw new Rechazo(SIN_CONFIGURAR)
    const sent = await respuestaDe<number>(
      servicio.rpc('push_avanzar', {
        p_company,
        p_campaign,
        p_title: titulo,
        p_body: texto,
        p_branch,
        p_desde: desde,
        p_hasta: hechos.at(-1) ?? desde,
        p_enviados: entregados,
        p_muertos: muertos,
      }),
    )
    if (hechos.length < tokens.length) {
      throw new Rechazo(
        `El servicio de notificaciones dejó de responder después de ${sent}. Envíala otra vez más tarde: sigue donde se quedó.`,
      )
    }
    if (tokens.length < POR_TANDA) return { sent }
    if (Date.now() > fin) return { sent, faltan: true }
  }
})

function leerSucursal(destino: unknown): string | null {
  const { type, branch_id } = Object(destino) as { readonly type?: unknown; readonly branch_id?: unknown }
  if (type === 'all') return null
  if (type === 'branch' && typeof branch_id === 'string') return branch_id
  throw new Rechazo('Elige a quién se envía')
}

/** What became of the notice on each phone, in their order; of fewer phones where the service has stopped taking any. */
async function repartir(
  cartero: Cartero,
  tokens: readonly string[],
  aviso: Aviso,
): Promise<readonly Entrega[]> {
  const entregas: Entrega[] = []
  const limite = Math.min(FALLAS_SEGUIDAS, tokens.length)
  let siguiente = 0
  let seguidas = 0
  await Promise.all(
    Array.from({ length: A_LA_VEZ }, async () => {
      while (seguidas < limite) {
        const lugar = siguiente++
        const token = tokens[lugar]
        if (!token) return
        const entrega = await cartero(token, aviso).catch(() => 'sinServicio' as const)
        entregas[lugar] = entrega
        if (seguidas < limite) seguidas = entrega === 'sinServicio' ? seguidas + 1 : 0
      }
    }),
  )
  return seguidas < limite ? entregas : entregas.slice(0, entregas.indexOf('sinServicio'))
}
