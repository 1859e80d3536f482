import { connect } from 'node:net'
import { connect as connectSeguro } from 'node:tls'

const LIMITE_MS = 8_000

interface Prueba {
  /** The platform has a valid certificate for the host. */
  readonly certificado: boolean
  readonly responde: boolean
}

/**
 * Asks the platform itself for a host's first page. It is connected by its own address and never by the host's: that one
 * is in the hands of whoever runs the domain, who might have us knock at doors inside our own network.
 */
export function probarSitio(host: string, entrada: URL): Promise<Prueba> {
  const seguro = entrada.protocol === 'https:'
  const destino = { host: entrada.hostname, port: Number(entrada.port) || (seguro ? 443 : 80) }
  return new Promise((listo) => {
    let certificado = false
    let recibido = ''
    const conexion = seguro ? connectSeguro({ ...destino, servername: host }) : connect(destino)
    const terminar = (responde: boolean) => {
      clearTimeout(plazo)
      conexion.destroy()
      listo({ certificado, responde })
    }
    const plazo = setTimeout(() => terminar(false), LIMITE_MS)
    conexion.once(seguro ? 'secureConnect' : 'connect', () => {
      conexion.write(`HEAD / HTTP/1.1\r\nhost: ${host}\r\nconnection: close\r\n\r\n`)
    })
    conexion.on('data', (trozo: Uint8Array) => {
      // Not before: Deno tells of the connection before it has looked at the certificate.
      certificado = true
      recibido += new TextDecoder().decode(trozo)
      if (recibido.includes('\n')) terminar(/^HTTP\/1\.\d [23]/.test(recibido))
    })
    conexion.once('error', () => terminar(false))
    conexion.once('close', () => terminar(false))
  })
}
