import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { PACIENCIA_SIN_COPIA_MS, vencimiento } from '@/core/conexion/limiteDeEspera.ts'

interface Opciones {
  readonly contentType?: string
  /** In seconds. */
  readonly cacheControl?: string
  /** Whether a stored file of the same name is replaced. */
  readonly upsert?: boolean
}

/** What a slow line carries in a second: a heavy file gets the time that it needs there. */
const BYTES_POR_SEGUNDO = 50_000

/** Stores a file. What goes wrong is thrown. */
export async function subirArchivo(
  cubo: string,
  ruta: string,
  archivo: Blob,
  opciones?: Opciones,
): Promise<void> {
  const subida = clienteBackend.storage.from(cubo).upload(ruta, archivo, opciones)
  // A dead line accepts the upload and never answers: whoever waits for the file would wait for good.
  const plazo = AbortSignal.timeout(
    PACIENCIA_SIN_COPIA_MS + Math.ceil((archivo.size / BYTES_POR_SEGUNDO) * 1_000),
  )
  const { error } = await Promise.race([subida, vencimiento(plazo)])
  if (error) throw error
}
