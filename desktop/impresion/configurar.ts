import { isUint8Array } from 'node:util/types'
import { nombreImpresoraValido } from '../seguridad/nombreImpresoraValido.ts'
import { type Equipo, esteEquipo } from '../sistema/Equipo.ts'
import { type BuscarEnRed, crearBusquedaEnRed } from './crearBusquedaEnRed.ts'
import { leerRed } from './DestinoRed.ts'
import { imprimirRedConReencuentro, type LugarImpreso } from './imprimirRedConReencuentro.ts'
import { imprimirWindows } from './imprimirWindows.ts'
import { LimiteDeTrabajos } from './LimiteDeTrabajos.ts'
import { MemoriaRed } from './MemoriaRed.ts'

export const MAX_BYTES = 1024 * 1024
const MAX_DESTINO = 300

export interface Impresion {
  /**
   * Prints a page's bytes. The result tells at which address; null for an installed printer. Rejects with a message for
   * the person at the till. Both `destino` and `datos` come from the page and are judged here; `instaladas` are the
   * exact names of the installed printers, which a destination in the network (`esDestinoRed`) does not need.
   */
  imprimir(
    destino: unknown,
    datos: unknown,
    opciones: { readonly instaladas: readonly string[] },
  ): Promise<LugarImpreso | null>
  readonly buscarEnRed: BuscarEnRed
}

export interface ConfiguracionDeImpresion {
  /** Where the register remembers its printers. */
  readonly dirDatos: string | null
  readonly equipo?: Equipo
}

/** Printing for the whole process: call it once, since the limits on jobs and searches hold for each. */
export function configurar({ dirDatos, equipo = esteEquipo }: ConfiguracionDeImpresion): Impresion {
  const memoria = new MemoriaRed(dirDatos)
  const limite = new LimiteDeTrabajos()
  const buscarEnRed = crearBusquedaEnRed(equipo)

  return {
    buscarEnRed,
    async imprimir(destino, datos, { instaladas }) {
      if (typeof destino !== 'string' || destino.trim() === '' || destino.length > MAX_DESTINO) {
        throw new Error('Falta la impresora.')
      }
      if (!isUint8Array(datos) || datos.length === 0) throw new Error('No hay nada que imprimir.')
      if (datos.length > MAX_BYTES) throw new Error('El ticket es demasiado grande.')

      const enRed = leerRed(destino.trim())
      if (!enRed && !nombreImpresoraValido(destino, instaladas)) {
        throw new Error(`La impresora "${destino.slice(0, 80)}" no está instalada en esta computadora.`)
      }
      limite.contarTrabajo()
      if (enRed) return imprimirRedConReencuentro(enRed, datos, { equipo, memoria, buscarEnRed })
      await imprimirWindows(destino, datos, equipo)
      return null
    },
  }
}
