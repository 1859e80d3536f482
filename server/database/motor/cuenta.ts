import { lchown, readdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'

/** Under whose name a process runs; null for our own. */
export type Cuenta = { readonly uid: number; readonly gid: number } | null

/** Neither a person nor another service has this number, so nobody else gets at the files. */
export const cuentaPropia: Cuenta = { uid: 65_432, gid: 65_432 }

export const somosRoot = (): boolean => process.getuid?.() === 0

/**
 * PostgreSQL refuses to run as root. Started by root, it runs as the owner of its folder, or under a number of its
 * own when the folder is root's: it is new then, or was put back from a copy.
 */
export async function cuentaPara(carpeta: string): Promise<Cuenta> {
  if (!somosRoot()) return null
  const { uid, gid } = await stat(carpeta)
  if (uid !== 0) return { uid, gid }
  await entregar(carpeta, cuentaPropia)
  return cuentaPropia
}

/** Making a cluster takes an account that has a name. */
export async function cuentaConNombre(): Promise<Cuenta> {
  if (!somosRoot()) return null
  const nadie = /^nobody:[^:]*:(-?\d+):(-?\d+):/m.exec(await readFile('/etc/passwd', 'utf8'))
  return { uid: Number(nadie?.[1] ?? 65_534), gid: Number(nadie?.[2] ?? 65_534) }
}

export async function entregar(carpeta: string, cuenta: Cuenta): Promise<void> {
  if (!cuenta) return
  for (const nombre of ['', ...(await readdir(carpeta, { recursive: true }))]) {
    await lchown(join(carpeta, nombre), cuenta.uid, cuenta.gid)
  }
}
