import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'

/** Tells a client that was built for the hosted backend from one that was built for a developer's machine. */
const SUFIJO_BACKEND = '.supabase.co'

/** Stops an installer whose register could not sell without internet, or not at all. */
export function antesDeEmpaquetar(dirCopia: string, sufijo = SUFIJO_BACKEND): void {
  const inicio = join(dirCopia, 'index.html')
  if (!existsSync(inicio)) {
    throw new Error(
      `The client's start page is missing (${inicio}). Build the web client before the installer: the app carries that copy of the point of sale to work without internet.`,
    )
  }
  const assets = join(dirCopia, 'assets')
  const guiones = existsSync(assets) ? readdirSync(assets).filter((nombre) => nombre.endsWith('.js')) : []
  if (!guiones.some((nombre) => readFileSync(join(assets, nombre), 'utf8').includes(sufijo))) {
    throw new Error(
      `The client lacks the backend's address (…${sufijo}). Build it again with the production settings.`,
    )
  }
  const minutos = Math.round((Date.now() - statSync(inicio).mtimeMs) / 60_000)
  console.log(`[caja] Copia local del POS: ${guiones.length} guiones, de hace ${minutos} min.`)
}

interface Empaque {
  readonly packager: { readonly projectDir: string }
}

/** The form in which the packaging program calls this check. */
export default ({ packager }: Empaque): void => antesDeEmpaquetar(join(packager.projectDir, 'dist'))
