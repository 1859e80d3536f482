import { type ComponentType, type LazyExoticComponent, lazy } from 'react'

const ESPERA_MS = 1_200
const CLAVE_RECARGA = 'recarga-seccion'

type Modulo<Propiedades> = { default: ComponentType<Propiedades> }

/** A screen whose code is fetched when it is first shown. */
export function cargaPerezosa<Propiedades = object>(
  importar: () => Promise<Modulo<Propiedades>>,
): LazyExoticComponent<ComponentType<Propiedades>> {
  return lazy(() => importarConPaciencia(importar))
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
    if (!yaSeRecargo()) window.location.reload()
    throw causa
  }
}

function yaSeRecargo(): boolean {
  try {
    const recargada = sessionStorage.getItem(CLAVE_RECARGA) === '1'
    sessionStorage.setItem(CLAVE_RECARGA, '1')
    return recargada
  } catch {
    return false
  }
}
