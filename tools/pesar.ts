/*
 * Builds the client into a temporary folder and weighs its scripts after Brotli compression. The
 * first build gives the sizes and a manifest, through which the static imports of each page are
 * followed and summed. Then the client is built once more for each listed change, and the scripts
 * whose names the first build lacked are summed as what has to be sent again. Both parts compare
 * with the sizes of that first build, so it has to run before everything else. The folder is
 * removed at the end, also after a failure.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'
import { build, type Manifest } from 'vite'

// Prints how much script each page loads first, and how much of it a new version sends anew. It judges nothing.

const APLICACION = ['web/app/montarApp.tsx', 'web/core/movil/appMovil.ts']
/**
 * Only static imports are followed from these modules, so what a page reaches by a dynamic import
 * has to be named here. A path that the manifest lacks adds nothing and raises no error.
 */
const PAGINAS = {
  "The platform's home": [
    'web/platform/montarSitioTavrix.tsx',
    'web/platform/marketing/paginas/InicioComercial.tsx',
  ],
  "A restaurant's home": [...APLICACION, 'web/site/PaginaInicio.tsx'],
  'Its menu': [...APLICACION, 'web/site/PaginaMenu.tsx'],
  'The till': [...APLICACION, 'web/pos/Caja.tsx'],
  Reports: [...APLICACION, 'web/reports/Reportes.tsx'],
  "The operator's console": [...APLICACION, 'web/platform/PlataformaApp.tsx'],
}
const CAMBIOS = [
  'web/pos/Caja.tsx',
  'web/reports/ventas/PestanaVentas.tsx',
  'web/core/dinero/formatearMoneda.ts',
]

const taller = await mkdtemp(join(tmpdir(), 'tavrix-peso-'))
try {
  const antes = await construir()
  // Read before the second loop builds again, because each build empties the folder and writes a
  // manifest of its own.
  const manifiesto: Manifest = JSON.parse(await readFile(join(taller, '.vite/manifest.json'), 'utf8'))
  for (const [pagina, modulos] of Object.entries(PAGINAS)) {
    imprimir(
      pagina,
      [...archivosDe(['index.html', ...modulos], manifiesto)].map((archivo) => antes.get(archivo)),
    )
  }
  for (const cambiado of CAMBIOS) {
    // This relies on file names that follow from their contents, as Vite's hashed names do by
    // default: a changed script then has a name that `antes` lacks.
    const nuevos = [...(await construir(cambiado))].filter(([archivo]) => !antes.has(archivo))
    imprimir(
      `Anew after a change in ${cambiado}`,
      nuevos.map(([, peso]) => peso),
    )
  }
} finally {
  await rm(taller, { recursive: true })
}

/** Gives each script's size as the server sends it. */
async function construir(cambiado?: string): Promise<Map<string, number>> {
  await build({
    logLevel: 'error',
    plugins: [
      {
        name: 'cambio',
        // The added statement has a side effect, so that bundling can't drop it as dead code. Null
        // leaves a module as it is, which is the case for every module of the first build.
        transform: (codigo, id) =>
          cambiado && id.endsWith(cambiado) ? `${codigo}\n;globalThis.cambio = 1` : null,
      },
    ],
    build: { outDir: taller, emptyOutDir: true, manifest: true },
  })
  const guiones = (await readdir(join(taller, 'assets'))).filter((nombre) => nombre.endsWith('.js'))
  // The keys carry the `assets/` prefix because the manifest names its files that way, and they
  // are looked up by those names.
  return new Map(
    await Promise.all(guiones.map(async (nombre) => [`assets/${nombre}`, await pesoDe(nombre)] as const)),
  )
}

async function pesoDe(nombre: string): Promise<number> {
  const params = { [constants.BROTLI_PARAM_QUALITY]: 10 }
  return (await promisify(brotliCompress)(await readFile(join(taller, 'assets', nombre)), { params })).length
}

/** What the page loads before it shows anything of its own. */
function archivosDe(modulos: readonly string[], manifiesto: Manifest): Set<string> {
  const partes = new Set(modulos)
  // The set grows while it is walked.
  for (const parte of partes) for (const otra of manifiesto[parte]?.imports ?? []) partes.add(otra)
  // Several modules may share one file; the set counts it once.
  return new Set([...partes].flatMap((parte) => manifiesto[parte]?.file ?? []))
}

function imprimir(asunto: string, pesos: readonly (number | undefined)[]): void {
  // A file without a known size still counts as a file but adds no weight: 2048 bytes and
  // undefined print as 2 files and 2 KB.
  const kilos = pesos.reduce<number>((suma, peso) => suma + (peso ?? 0), 0) / 1024
  console.log(
    `${asunto.padEnd(60)} ${String(pesos.length).padStart(4)} files ${kilos.toFixed(0).padStart(5)} KB`,
  )
}
