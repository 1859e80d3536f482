import { once } from 'node:events'
import { type AddressInfo, createServer, type Server, Socket } from 'node:net'
import type { NetworkInterfaceInfo } from 'node:os'
import type { Equipo } from '../../sistema/Equipo.ts'

interface Impresora {
  readonly mac: string | null
  readonly servidor: Server
}

/** A restaurant's network whose addresses all lead to this machine, so that real connections reach its printers. */
export class RedDePruebas {
  readonly impresoras = new Map<string, Impresora>()
  /** Every address that was spoken to, in order. */
  readonly intentos: string[] = []
  readonly nombres = new Map<string, string>()
  readonly #impresos: { lugar: string; texto: string }[] = []

  /** What came out of the printers since the last look, and where. */
  salieron(): { lugar: string; texto: string }[] {
    return this.#impresos.splice(0)
  }

  async enchufar(lugar: string, mac: string | null): Promise<void> {
    const servidor = createServer((conexion) => {
      const trozos: Buffer[] = []
      conexion.on('data', (trozo) => trozos.push(trozo))
      conexion.on('end', () => {
        if (trozos.length > 0) this.#impresos.push({ lugar, texto: Buffer.concat(trozos).toString('latin1') })
      })
      conexion.on('error', () => {})
    })
    this.impresoras.set(lugar, { mac, servidor })
    await once(servidor.listen(0, '127.0.0.1'), 'listening')
  }

  desenchufar(lugar: string): void {
    this.impresoras.get(lugar)?.servidor.close()
    this.impresoras.delete(lugar)
  }

  equipo(propias: readonly string[] = ['192.168.1.10']): Equipo {
    return {
      plataforma: 'linux',
      conectar: (host, port) => this.conectar(`${host}:${port}`),
      resolver: async (nombre) => {
        const direccion = this.nombres.get(nombre)
        if (!direccion) throw new Error('ENOTFOUND')
        return direccion
      },
      interfaces: () =>
        propias.map((address) => ({ address, internal: address === '127.0.0.1' }) as NetworkInterfaceInfo),
      ejecutar: async (programa) => {
        if (programa !== 'arp') throw new Error(`Nobody should run ${programa}`)
        return { bien: true, texto: this.#tablaArp() }
      },
    }
  }

  protected conectar(lugar: string): Socket {
    this.intentos.push(lugar)
    const direccion = this.impresoras.get(lugar)?.servidor.address() as AddressInfo | undefined
    if (!direccion) return new Socket().destroy(new Error('EHOSTUNREACH'))
    return new SocketPaciente().connect(direccion.port, '127.0.0.1')
  }

  #tablaArp(): string {
    return Array.from(
      this.impresoras,
      ([lugar, { mac }]) => `? (${lugar.split(':')[0]}) at ${mac ?? '<incomplete>'} [ether] on eth0\n`,
    ).join('')
  }
}

/** A busy machine answers itself later than a printer does: what is plugged in is found all the same. */
class SocketPaciente extends Socket {
  override setTimeout(ms: number, alVencer?: () => void): this {
    return super.setTimeout(50 * ms, alVencer)
  }
}
