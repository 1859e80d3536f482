import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'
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
  const subir = async (): Promise<void> => {
    const { error } = await clienteBackend.storage.from(cubo).upload(ruta, archivo, opciones)
    // Every file has a name of its own. One that is there already came by this upload, which was sent twice.
    if (error && (error as { statusCode?: string }).statusCode !== '409') throw error
  }
  // A dead line may have swallowed the file for good. Once it is back, the file is sent again beside the first try, which
  // may only be slow.
  let dejarLaRed = () => {}
  const otraVez = new Promise<void>((listo) => {
    dejarLaRed = alVolverLaRed(() => {
      dejarLaRed()
      subir().then(listo, () => {})
    })
  })
  // A dead line accepts the upload and never answers: whoever waits for the file would wait for good.
  const plazo = AbortSignal.timeout(
    PACIENCIA_SIN_COPIA_MS + Math.ceil((archivo.size / BYTES_POR_SEGUNDO) * 1_000),
  )
  await Promise.race([subir(), otraVez, vencimiento(plazo)]).finally(() => dejarLaRed())
}
