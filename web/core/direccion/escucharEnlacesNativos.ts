import { enAppNativa } from '@/core/direccion/enAppNativa.ts'
import { tenantDeUrl } from '@/core/direccion/tenantDeUrl.ts'
import { guardarTenantNativo, leerTenantNativo } from '@/core/direccion/tenantNativo.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { rutaSeguraMismoOrigen } from '@/core/enlaces/rutaSeguraMismoOrigen.ts'
import { recordadoEnPestana, recordarEnPestana } from '@/core/local/memoriaDePestana.ts'

const CLAVE_ENLACE_INICIAL = claveAlmacenamiento('enlace-inicial')
/** The shell's own scheme has no origin to compare with; any web origin tells a path from a foreign address. */
const ORIGEN_DE_COMPARACION = 'https://localhost'

let escuchando = false

/** In the phone app, follows the links that open it: to their restaurant and their page. */
export function escucharEnlacesNativos(): void {
  if (escuchando || !enAppNativa()) return
  escuchando = true
  // A shell that cannot tell its links still serves the restaurant chosen last.
  escuchar().catch(() => {})
}

async function escuchar(): Promise<void> {
  const { app } = await import('@/core/movil/complementos.ts')
  await Promise.all([
    app.addListener('appUrlOpen', ({ url }) => seguirEnlace(url)),
    app.getLaunchUrl().then((enlace) => enlace && !yaSeguido(enlace.url) && seguirEnlace(enlace.url)),
  ])
}

export function seguirEnlace(direccion: string): void {
  const { tenant, path } = tenantDeUrl(direccion)
  if (!tenant) return
  const esOtro = tenant !== leerTenantNativo()
  guardarTenantNativo(tenant)
  const destino = rutaSeguraMismoOrigen(path, ORIGEN_DE_COMPARACION)
  const { pathname, search } = window.location
  if (esOtro || destino !== pathname + search) window.location.replace(destino)
}

/**
 * The shell names the link that started it on every page load. Followed each time, it would carry people who come
 * back from paying away from their order.
 */
function yaSeguido(enlaceInicial: string): boolean {
  const yaFue = recordadoEnPestana(CLAVE_ENLACE_INICIAL) === enlaceInicial
  recordarEnPestana(CLAVE_ENLACE_INICIAL, enlaceInicial)
  return yaFue
}
