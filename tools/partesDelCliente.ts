import { basename, resolve } from 'node:path'

// How the client is split into files. `npm run pesar` tells what each page loads, and what a new version sends anew.

interface Modulo {
  readonly importedIds: readonly string[]
  readonly dynamicallyImportedIds: readonly string[]
  readonly code: string | null
}
interface Grafo {
  getModuleInfo(id: string): Modulo | null
}

const PICTOGRAMAS = /lucide-react[\\/]dist[\\/]esm[\\/]icons/
/** Names every component there is, of which each screen takes a few. */
const INDICE = /node_modules\/radix-ui\/dist\/index/

const raiz = resolve(import.meta.dirname, '../web').replaceAll('\\', '/')
const ruta = (modulo: string) => `${raiz}/${modulo}`

/** What every screen of the application loads before its own code. */
const montaje = ruta('app/montarApp.tsx')
/** What comes before that, or without it. */
const aparte = ['app/entrada.ts', 'core/tema/temaDeArranque.ts', 'core/movil/appMovil.ts'].map(ruta)
/** The platform's own site with all its pages, none of which may wait for the application. */
const sitio = ruta('platform/montarSitioTavrix.tsx')

/**
 * What many screens stand on must not lie in the files that name the screens. Those get a new name with every build, and so
 * would all that imports from them: each deployment would send every till the whole client.
 */
const noNombraPantallas = (id: string) =>
  id.includes('/node_modules/') || (id.startsWith(`${raiz}/`) && !id.startsWith(ruta('app/')))

/** The first that takes a module keeps it. */
export const partesDelCliente = () => [
  // Each pictogram would be a file of its own, of a few lines.
  {
    name: pictogramasDelSitio(),
    debugName: 'pictogramas del sitio',
    test: PICTOGRAMAS,
    priority: 4,
    includeDependenciesRecursively: false,
  },
  {
    name: 'pictogramas',
    test: PICTOGRAMAS,
    priority: 3,
    includeDependenciesRecursively: false,
    entriesAware: true,
    entriesAwareMergeThreshold: 1_500,
  },
  // What other pages need without the application comes before it, and apart.
  {
    debugName: 'sin la aplicación',
    name: alcanzadosComo('base', (grafo) => [...aparte, ...paginasDelSitio(grafo)]),
    test: noNombraPantallas,
    priority: 2,
    entriesAware: true,
  },
  // What the application always loads together: parted by who else needs it, it would come in dozens of files.
  {
    name: alcanzadosComo('app', () => [montaje]),
    debugName: 'la aplicación',
    test: noNombraPantallas,
    priority: 1,
  },
]

/** Names one file for all modules that are loaded with these. */
function alcanzadosComo(nombre: string, desde: (grafo: Grafo) => readonly string[]) {
  let suyos: Set<string> | undefined
  return (id: string, grafo: Grafo): string | null => {
    suyos ??= alcanzados(desde(grafo), grafo)
    return suyos.has(id) ? nombre : null
  }
}

function pictogramasDelSitio() {
  let suyos: Set<string> | undefined
  return (id: string, grafo: Grafo): string | null => {
    suyos ??= new Set(
      [...alcanzados(paginasDelSitio(grafo), grafo)]
        .filter((modulo) => modulo.startsWith(raiz))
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
  for (const id of vistos) {
    if (INDICE.test(id)) continue
    for (const otro of grafo.getModuleInfo(id)?.importedIds ?? []) vistos.add(otro)
  }
  return vistos
}
