import { basename, resolve } from 'node:path'

interface Modulo {
  readonly importedIds: readonly string[]
  readonly dynamicallyImportedIds: readonly string[]
  readonly code: string | null
}
interface Grafo {
  getModuleInfo(id: string): Modulo | null
}

const raiz = resolve(import.meta.dirname, '../web')
const ruta = (modulo: string) => `${raiz}/${modulo}`.replaceAll('\\', '/')

/** What every screen of the application loads before its own code. */
const montaje = ruta('app/montarApp.tsx')
/** What comes before that, or without it. */
const aparte = ['app/entrada.ts', 'core/tema/temaDeArranque.ts', 'core/movil/appMovil.ts'].map(ruta)
/** The platform's own site with all its pages, none of which may wait for the application. */
const sitio = ruta('platform/montarSitioTavrix.tsx')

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
    suyos ??= alcanzados([...aparte, ...paginasDelSitio(grafo)], grafo)
    return suyos.has(id) ? 'base' : null
  }
}

/** Names one file for the pictograms of the platform's site, which would come in dozens as well. */
export function pictogramasDelSitio(): (id: string, grafo: Grafo) => string | null {
  let suyos: Set<string> | undefined
  return (id, grafo) => {
    suyos ??= new Set(
      [...alcanzados(paginasDelSitio(grafo), grafo)]
        .filter((modulo) => modulo.startsWith(raiz.replaceAll('\\', '/')))
        .flatMap((modulo) => pictogramasEn(grafo.getModuleInfo(modulo)?.code ?? '')),
    )
    return suyos.has(basename(id)) ? 'pictogramas' : null
  }
}

/** All modules of the package hang on its index, so that only the names in the code tell which ones are used. */
function pictogramasEn(codigo: string): string[] {
  const nombres = /import\s*\{([^}]*)\}\s*from\s*['"]lucide-react['"]/.exec(codigo)?.[1] ?? ''
  return (nombres.match(/\b[A-Z]\w*/g) ?? []).map(
    (nombre) => `${nombre.replace(/(?<=.)([A-Z]|\d+)/g, '-$1').toLowerCase()}.mjs`,
  )
}

function paginasDelSitio(grafo: Grafo): string[] {
  const conMarco = [...alcanzados([sitio], grafo)]
  return [...conMarco, ...conMarco.flatMap((id) => grafo.getModuleInfo(id)?.dynamicallyImportedIds ?? [])]
}

function alcanzados(desde: readonly string[], grafo: Grafo): Set<string> {
  const vistos = new Set(desde)
  // The set grows while it is walked.
  for (const id of vistos) for (const otro of grafo.getModuleInfo(id)?.importedIds ?? []) vistos.add(otro)
  return vistos
}
