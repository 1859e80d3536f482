import { opendir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'

const DIAS = 30
const UN_DIA_MS = 86_400_000
/** Where mail, text messages and notices on phones lie, or copies of them. */
const BUZONES = ['correo', 'sms', 'push']

/**
 * Throws away, now and every day, the messages that have lain for a month: nobody looks for them any more, and in years
 * they would be millions of files with customers' names and addresses. Gives the function that ends it.
 */
export function cuidarBuzones(carpetaDatos: string): () => void {
  const vaciar = () =>
    vaciarBuzones(carpetaDatos).catch((causa) => console.error('Old messages were not deleted:', causa))
  void vaciar()
  const reloj = setInterval(vaciar, UN_DIA_MS).unref()
  return () => clearInterval(reloj)
}

export async function vaciarBuzones(carpetaDatos: string): Promise<void> {
  for (const buzon of BUZONES) {
    const carpeta = await opendir(join(carpetaDatos, buzon)).catch((causa: NodeJS.ErrnoException) => {
      if (causa.code === 'ENOENT') return []
      throw causa
    })
    for await (const { name } of carpeta) {
      const ruta = join(carpetaDatos, buzon, name)
      // Another server of the same folder may have been there first.
      const { mtimeMs } = await stat(ruta).catch(() => ({ mtimeMs: Date.now() }))
      if (Date.now() - mtimeMs > DIAS * UN_DIA_MS) await rm(ruta, { force: true })
    }
  }
}
