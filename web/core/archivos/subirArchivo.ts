import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera, vencimiento } from '@/core/conexion/limiteDeEspera.ts'

interface Opciones {
  readonly contentType?: string
  /** In seconds. */
  readonly cacheControl?: string
  /** Whether a file of the same name gives way. */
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
  // A line that accepts and never answers would leave whoever waits for the file waiting for good.
  const { error } = await Promise.race([subida, vencimiento(limiteDeEspera(false))])
  if (error) throw error
}
