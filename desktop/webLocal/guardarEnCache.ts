import { randomBytes } from 'node:crypto'
import { mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'

const MAX_CACHE_BYTES = 15 * 1024 * 1024

/** Keeps a client file. Readers see the old one or the whole new one, and a failure changes nothing for anybody. */
export async function guardarEnCache(ruta: string, respuesta: Response): Promise<void> {
  const parte = `${ruta}.${process.pid}.${randomBytes(4).toString('hex')}.tmp`
  try {
    const cuerpo = new Uint8Array(await respuesta.arrayBuffer())
    if (cuerpo.length === 0 || cuerpo.length > MAX_CACHE_BYTES) return
    await mkdir(dirname(ruta), { recursive: true })
    await writeFile(parte, cuerpo)
    await rename(parte, ruta)
  } catch {
    await rm(parte, { force: true }).catch(() => {})
  }
}
