import { basename } from 'node:path'
import { build } from 'vite'

interface Forma {
  /** `iife` for a page, `cjs` for a bridge script, `es` for the main process. */
  readonly formato: 'iife' | 'cjs' | 'es'
  /** Modules that exist where the script runs, and are not packed into it. */
  readonly ajenos?: readonly (string | RegExp)[]
}

/** A script with all that it imports, as text. */
export async function enUnGuion(entrada: string, { formato, ajenos = [] }: Forma): Promise<string> {
  const hecho = await build({
    configFile: false,
    logLevel: 'warn',
    define: { 'process.env.VITE_DOMINIO_RAIZ': JSON.stringify(process.env.VITE_DOMINIO_RAIZ ?? '') },
    ssr: { noExternal: true },
    build: {
      write: false,
      minify: false,
      ssr: formato === 'es',
      target: 'esnext',
      lib: { entry: entrada, formats: [formato], name: 'guion', fileName: basename(entrada, '.ts') },
      rolldownOptions: { external: [...ajenos], output: { codeSplitting: false } },
    },
  })
  const salidas = [hecho].flat().flatMap((una) => ('output' in una ? una.output : []))
  const guion = salidas.find((salida) => salida.type === 'chunk')
  if (!guion) throw new Error(`Nothing was built from ${entrada}`)
  return guion.code
}
