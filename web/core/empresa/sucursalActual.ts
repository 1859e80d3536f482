import { zonaReconocida } from '@/core/empresa/ajusteReconocido.ts'
import { zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import type { Servicio } from '@/core/fechas/jornada.ts'

export interface Punto {
  lat: number
  lng: number
}

// Set by the branch provider on every render, like the current company.
let sucursal: string | null = null
let zonaSucursal: string | null = null
let servicio: Servicio | null = null
let referencia: Punto | null = null

export function fijarSucursalActual(id: string | null | undefined): void {
  sucursal = id || null
}

export function idSucursalActual(): string | null {
  return sucursal
}

export function fijarZonaHorariaSucursal(zona: string | null | undefined): void {
  zonaSucursal = zona || null
}

/** The zone of every date that the staff's screens show: the branch's, else the restaurant's. */
export function zonaHorariaActiva(): string {
  return zonaReconocida(zonaSucursal) ?? zonaHorariaEmpresa()
}

export function fijarServicioActual(actual: Servicio | null): void {
  servicio = actual
}

/** Until it is known, the day ends at midnight. */
export function servicioActual(): Servicio {
  return servicio ?? { abre: '00:00', cierra: '23:59', cajas: [] }
}

export function fijarPuntoReferencia(punto: Punto | null): void {
  referencia = punto
}

/** Where the restaurant is, as far as its branches tell. */
export function puntoReferencia(): Punto | null {
  return referencia
}
