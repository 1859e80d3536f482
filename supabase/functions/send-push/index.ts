import { comoQuienLlama, comoServicio } from '../_comun/backend.ts'
import { type Aviso, type Cartero, llamarCartero, SIN_CONFIGURAR } from '../_comun/push.ts'
import { respuestaDe } from '../_comun/respuestaDe.ts'
import { leerCuerpo, Rechazo, servir } from '../_comun/servir.ts'

interface Tanda {
  readonly desde: string
  readonly tokens: readonly string[]
}

const TITULO_MAXIMO = 60
const TEXTO_MAXIMO = 160
const POR_TANDA = 200
const A_LA_VEZ = 50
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
    const { entregados, muertos } = await repartir(cartero, tokens, {
      titulo,
      texto,
      ruta,
      clave: p_campaign,
    })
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
        p_hasta: tokens.at(-1) ?? desde,
        p_enviados: entregados,
        p_muertos: muertos,
      }),
    )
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

async function repartir(
  cartero: Cartero,
  tokens: readonly string[],
  aviso: Aviso,
): Promise<{ readonly entregados: number; readonly muertos: readonly string[] }> {
  const pendientes = [...tokens]
  const muertos: string[] = []
  let entregados = 0
  await Promise.all(
    Array.from({ length: A_LA_VEZ }, async () => {
      for (let token = pendientes.pop(); token; token = pendientes.pop()) {
        // A phone whose notice got no answer must not take those of all others with it.
        const entrega = await cartero(token, aviso).catch(() => 'fallo')
        if (entrega === 'entregado') entregados++
        if (entrega === 'muerto') muertos.push(token)
      }
    }),
  )
  return { entregados, muertos }
}
