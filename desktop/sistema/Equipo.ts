import { lookup } from 'node:dns/promises'
import { connect, type Socket } from 'node:net'
import { type NetworkInterfaceInfo, networkInterfaces } from 'node:os'
import { type Ejecutar, ejecutar } from './ejecutar.ts'

/** This computer as printing needs it. Tests put one with a network of their own in its place. */
export interface Equipo {
  readonly plataforma: NodeJS.Platform
  readonly ejecutar: Ejecutar
  conectar(direccion: string, port: number): Socket
  /** One IPv4 address of a name; rejects when there is none. */
  resolver(nombre: string): Promise<string>
  interfaces(): readonly NetworkInterfaceInfo[]
}

export const esteEquipo: Equipo = {
  plataforma: process.platform,
  ejecutar,
  conectar: (host, port) => connect({ host, port }),
  resolver: async (nombre) => (await lookup(nombre, { family: 4 })).address,
  interfaces: () => Object.values(networkInterfaces()).flatMap((direcciones) => direcciones ?? []),
}
