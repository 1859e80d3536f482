import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera, vencimiento } from '@/core/conexion/limiteDeEspera.ts'

interface Opciones {
  readonly contentType?: string
  /** In seconds. */
  readonly cacheControl?: string
  /** Whether a stored file of the same name is replaced. */
  readonly upsert?: boolean
}

/** Stores a file. What goes wrong is thrown. */
export async function subirArchivo(
  cubo: string,
  ruta: string,
  archivo: Blob,
  opciones?: Opciones,
): Promise<void> {
  const subida = clienteBackend.storage.from(cubo).upload(ruta, archivo, opciones)
  // A dead line accepts the upload and never answers: whoever waits for the file would wait for good.
  const { error } = await Promise.race([subida, vencimiento(limiteDeEspera(false))])
  if (error) throw error
}
