import { createPrivateKey, type KeyObject, randomBytes, X509Certificate } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { escribirEntero } from '../sistema/escribirEntero.ts'
import { crearCertificado } from './crearCertificado.ts'

/** What this register signs with. Only `certPem` may leave the process. */
export interface CertificadoCaja {
  readonly certPem: string
  readonly llave: KeyObject
  /** The fingerprint as QZ Tray shows it. */
  readonly huella: string
  readonly rutaCert: string
}

/**
 * The pair of keys of this installation, made the first time. It is made anew only when it is lost or damaged: QZ Tray
 * would ask again about every new one.
 */
export function cargarOCrear(carpeta: string, quien = 'Tavrix Caja'): CertificadoCaja {
  const rutaLlave = join(carpeta, 'caja-qz.key')
  const rutaCert = join(carpeta, 'caja-qz.crt')
  const leer = (): CertificadoCaja => {
    const certPem = readFileSync(rutaCert, 'utf8')
    const llave = createPrivateKey(readFileSync(rutaLlave, 'utf8'))
    const certificado = new X509Certificate(certPem)
    if (!certificado.checkPrivateKey(llave)) throw new Error('The certificate belongs to another key')
    const huella = certificado.fingerprint.replaceAll(':', '').toLowerCase()
    return { certPem, llave, huella, rutaCert }
  }
  try {
    return leer()
  } catch {
    const nuevo = crearCertificado({ cn: `${quien} ${randomBytes(3).toString('hex').toUpperCase()}` })
    escribirEntero(rutaLlave, nuevo.llavePem)
    escribirEntero(rutaCert, nuevo.certPem)
    return leer()
  }
}
