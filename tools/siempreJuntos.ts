import { resolve } from 'node:path'

interface Modulo {
  readonly importedIds: readonly string[]
}
interface Grafo {
  getModuleInfo(id: string): Modulo | null
}

const raiz = resolve(import.meta.dirname, '../web')
const ruta = (modulo: string) => `${raiz}/${modulo}`.replaceAll('\\', '/')

/** What every screen of the application loads before its own code. */
const montaje = ruta('app/montarApp.tsx')
/** What comes before that, or without it. */
const aparte = [
  'app/entrada.ts',
  'core/tema/temaDeArranque.ts',
  'core/movil/appMovil.ts',
  'platform/montarSitioTavrix.tsx',
].map(ruta)

/**
 * Names one file for all that the application always loads together. Parted by who else needs them, these modules
 * would come in dozens of files, each of which a phone asks for by itself.
 */
export function siempreJuntos(): (id: string, grafo: Grafo) => string | null {
  let juntos: Set<string> | undefined
  return (id, grafo) => {
    juntos ??= alcanzados([montaje], grafo)
    return juntos.has(id) ? 'app' : null
  }
}

/** Keeps out of that file, and has to come before it, what other pages need without the application. */
export function tambienSinApp(): (id: string, grafo: Grafo) => string | null {
  let suyos: Set<string> | undefined
  return (id, grafo) => {
    suyos ??= alcanzados(aparte, grafo)
    return suyos.has(id) ? 'base' : null
  }
}

function alcanzados(desde: readonly string[], grafo: Grafo): Set<string> {
  const vistos = new Set(desde)
  // The set grows while it is walked.
  for (const id of vistos) for (const otro of grafo.getModuleInfo(id)?.importedIds ?? []) vistos.add(otro)
  return vistos
}
