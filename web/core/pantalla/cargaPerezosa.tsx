import { type ComponentType, type ReactNode, use } from 'react'
import { hayRed } from '@/core/conexion/hayRed.ts'
import { recordadoEnPestana, recordarEnPestana } from '@/core/local/memoriaDePestana.ts'

const ESPERA_MS = 1_200
const CLAVE_RECARGA = 'recarga-seccion'

const olvidos = new Set<() => void>()

/**
 * Lets the next visit to a screen whose code did not arrive try again. To be called only once the failure is on the
 * page: React asks for the same code several times on the way there.
 */
export function olvidarCargasFallidas(): void {
  for (const olvidar of olvidos) olvidar()
  olvidos.clear()
}

export interface PantallaPerezosa<Propiedades> {
  (propiedades: Propiedades): ReactNode
  /** Fetches the code before the screen is shown; a failure shows when it is. */
  precargar(): Promise<void>
}

/**
 * A screen whose code is fetched when it is first shown. React's own `lazy` shows the spinner for a third of a second
 * even when the code has long been there.
 */
export function cargaPerezosa<Propiedades extends object>(
  importar: () => Promise<{ default: ComponentType<Propiedades> }>,
): PantallaPerezosa<Propiedades> {
  let carga: Promise<ComponentType<Propiedades>> | null = null
  const cargar = () => {
    if (carga) return carga
    const nueva = importarConPaciencia(importar).then((modulo) => modulo.default)
    // React reads this from a promise and then draws at once what has already arrived.
    nueva.then(
      (value) => Object.assign(nueva, { status: 'fulfilled', value }),
      () => {
        olvidos.add(() => {
          carga = null
        })
      },
    )
    carga = nueva
    return nueva
  }
  // biome-ignore lint/correctness/noComponentHookFactories: modules call this once for each screen, as they load.
  const Perezosa = (propiedades: Propiedades) => {
    const Pantalla = use(cargar())
    return <Pantalla {...propiedades} />
  }
  return Object.assign(Perezosa, {
    precargar: () =>
      cargar().then(
        () => {},
        () => {},
      ),
  })
}

/**
 * One repetition for a flaky network, then one reload of the tab: a new deployment may have taken the files away
 * that this page asks for. A second reload would not help and could go on for ever.
 */
export async function importarConPaciencia<Cosa>(importar: () => Promise<Cosa>): Promise<Cosa> {
  try {
    return await importar()
  } catch {
    await new Promise((seguir) => setTimeout(seguir, ESPERA_MS))
  }
  try {
    return await importar()
  } catch (causa) {
    // Without network, or on a line that answers nothing, the browser would put its own error page in the place of this one.
    if ((await hayRed()) && !yaSeRecargo()) window.location.reload()
    throw causa
  }
}

function yaSeRecargo(): boolean {
  const recargada = recordadoEnPestana(CLAVE_RECARGA) === '1'
  recordarEnPestana(CLAVE_RECARGA, '1')
  return recargada
}
