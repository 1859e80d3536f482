import { join } from 'node:path'
import { cargarOCrear } from '../desktop/qz/cargarOCrear.ts'

/**
 * The pair of keys with which prints from browsers are signed, in the settings that the server and the client's build
 * read. Without one QZ Tray asks the person at the computer before every ticket. An installation makes its own once,
 * unless it was given one.
 */
export function firmaQz(
  carpetaDatos: string,
  { LLAVE_QZ, VITE_CERTIFICADO_QZ }: NodeJS.ProcessEnv,
): { readonly LLAVE_QZ?: string; readonly VITE_CERTIFICADO_QZ?: string } {
  if (LLAVE_QZ || VITE_CERTIFICADO_QZ) return {}
  const { llave, certPem } = cargarOCrear(join(carpetaDatos, 'qz'), 'Tavrix')
  return {
    LLAVE_QZ: llave.export({ type: 'pkcs8', format: 'pem' }).toString(),
    VITE_CERTIFICADO_QZ: certPem,
  }
}
