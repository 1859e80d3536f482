import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { cp, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { dirname, join, resolve } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { ErrorDeAjuste } from '../server/ajustes.ts'
import { cerrarCarpeta, ErrorDeCarpetaEnUso } from '../server/database/cerradura.ts'
import { correr } from './correr.ts'
import { instaladorPublicado } from './instaladorPublicado.ts'

const raiz = resolve(import.meta.dirname, '..')
const fuentes = [
  'web',
  'public',
  'index.html',
  'vite.config.ts',
  'tools/partesDelCliente.ts',
  'tools/trabajador.ts',
  'package-lock.json',
]
const archivoConstruccion = '.construccion.json'

interface Construccion {
  readonly huella: string
  /** The hashed files that this build made itself. */
  readonly archivos: readonly string[]
}

interface OpcionesDeConstruccion {
  /** Address of the backend; empty when the server that serves the client is the backend. */
  readonly direccion: string
  readonly clavePublica: string
  readonly destino: string
  /** In a process of its own: a server that stays would keep the memory that this takes, as much as it needs itself. */
  readonly aparte?: boolean
}

/** Where servers had their client before it moved to their data: tabs that came from there still ask for its files. */
const destinoDeAntes = join(raiz, 'dist')

/** Builds the client unless the same sources with the same settings stand built already. */
export async function construirCliente(opciones: OpcionesDeConstruccion): Promise<void> {
  process.env.VITE_INSTALADOR_CAJA = instaladorPublicado()
  const huella = await huellaDe(opciones)
  if ((await leerConstruccion(opciones.destino))?.huella === huella) return
  if (opciones.aparte) {
    const { codigo } = await correr([
      'tools/construirAparte.ts',
      JSON.stringify({ ...opciones, aparte: false }),
    ])
    if (codigo !== 0) throw new ErrorDeAjuste('The client could not be built.')
    return
  }
  const carpeta = `${opciones.destino}.taller`
  const soltar = await esperarTaller(carpeta)
  try {
    await construirEn(carpeta, huella, opciones)
  } finally {
    soltar()
  }
}

/** Two that build for the same place at once would delete each other's half. */
async function esperarTaller(carpeta: string): Promise<() => void> {
  await mkdir(carpeta, { recursive: true })
  for (;;) {
    try {
      return await cerrarCarpeta(carpeta)
    } catch (causa) {
      if (!(causa instanceof ErrorDeCarpetaEnUso)) throw causa
      await pausa(200)
    }
  }
}

async function construirEn(carpeta: string, huella: string, opciones: OpcionesDeConstruccion): Promise<void> {
  const hecho = await leerConstruccion(opciones.destino)
  // Somebody else has built the same meanwhile.
  if (hecho?.huella === huella) return
  const carpetaAnterior = hecho ? opciones.destino : destinoDeAntes
  const anterior = hecho ?? (await leerConstruccion(destinoDeAntes))
  console.log('Building the client …')

  // Built beside the old one and then exchanged, so that an interrupted build never leaves half a client.
  const taller = join(carpeta, 'nuevo')
  await rm(taller, { recursive: true, force: true })
  process.env.VITE_SUPABASE_URL = opciones.direccion
  process.env.VITE_SUPABASE_PUBLISHABLE_KEY = opciones.clavePublica
  process.env.VITE_ANIO = String(new Date().getFullYear())
  // The server has the sites' fonts itself; elsewhere they come from the web-font service.
  if (!opciones.direccion) {
    process.env.VITE_FUENTES_URL ??= '/fuentes/css2?'
    process.env.VITE_FUENTES_ARCHIVOS_URL ??= '/fuentes/'
  }
  // Vite is loaded only now: a start without anything to build should not wait for it.
  const { build } = await import('vite')
  await build({ root: raiz, logLevel: 'warn', build: { outDir: taller, emptyOutDir: true } })
  // Builds the part with which the server draws a public page before the client does; a host for static files does
  // without.
  await build({
    root: raiz,
    configFile: false,
    // Quiet, because Vite warns of every package that says it may run in a browser.
    logLevel: 'error',
    resolve: { alias: { '@': join(raiz, 'web') } },
    ssr: { noExternal: true },
    build: {
      ssr: true,
      outDir: join(taller, 'servidor'),
      copyPublicDir: false,
      rolldownOptions: {
        input: ['pintarPagina', 'pintarPlataforma'].map((nombre) => `web/app/portada/${nombre}.tsx`),
        // The server asks for the two by names of its own, so that a new build is a new module. What the others took
        // from them would be there twice, and a page could not say its title to who draws it.
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: '[name].mjs', chunkFileNames: '[name]-[hash].mjs' },
      },
    },
  })
  await dibujarPlataforma(taller)
  const archivos = await readdir(join(taller, 'assets'))
  // Tabs that are still open load their screens from the build they came with: its files stay for one more build.
  for (const nombre of anterior?.archivos ?? []) {
    if (archivos.includes(nombre)) continue
    await cp(join(carpetaAnterior, 'assets', nombre), join(taller, 'assets', nombre)).catch(() => {})
  }
  await writeFile(
    join(taller, archivoConstruccion),
    JSON.stringify({ huella, archivos } satisfies Construccion),
  )
  // Deleting takes a while, in which others may be served from there.
  const retirado = join(carpeta, 'viejo')
  await rm(retirado, { recursive: true, force: true })
  if (existsSync(opciones.destino)) await rename(opciones.destino, retirado)
  await rename(taller, opciones.destino)
  await rm(retirado, { recursive: true, force: true })
}

/** Leaves the pages of the platform's own site drawn, for hosts that only serve files. */
async function dibujarPlataforma(carpeta: string): Promise<void> {
  const { archivosDePlataforma } = await import(
    pathToFileURL(join(carpeta, 'servidor/pintarPlataforma.mjs')).href
  )
  for (const [nombre, contenido] of await archivosDePlataforma()) {
    const archivo = join(carpeta, '_tavrix', nombre)
    await mkdir(dirname(archivo), { recursive: true })
    await writeFile(archivo, contenido)
  }
}

async function leerConstruccion(carpeta: string): Promise<Construccion | null> {
  const texto = await readFile(join(carpeta, archivoConstruccion), 'utf8').catch(() => null)
  return texto === null ? null : (JSON.parse(texto) as Construccion)
}

async function huellaDe(opciones: OpcionesDeConstruccion): Promise<string> {
  const deEntorno = Object.entries(process.env).filter(([nombre]) => /^VITE_(?!SUPABASE_)/.test(nombre))
  const ajustes = [opciones.direccion, opciones.clavePublica, deEntorno.sort()]
  const huella = createHash('sha256').update(JSON.stringify(ajustes))
  for (const fuente of fuentes) {
    for (const archivo of await archivosDe(join(raiz, fuente))) {
      if (/\.test\.tsx?$/.test(archivo)) continue
      huella.update(archivo.slice(raiz.length)).update(await readFile(archivo))
    }
  }
  return huella.digest('hex')
}

async function archivosDe(ruta: string): Promise<string[]> {
  try {
    const entradas = await readdir(ruta, { withFileTypes: true, recursive: true })
    return entradas
      .filter((entrada) => entrada.isFile())
      .map((entrada) => join(entrada.parentPath, entrada.name))
      .sort()
  } catch (causa) {
    if ((causa as NodeJS.ErrnoException).code === 'ENOTDIR') return [ruta]
    if ((causa as NodeJS.ErrnoException).code === 'ENOENT') return []
    throw causa
  }
}
