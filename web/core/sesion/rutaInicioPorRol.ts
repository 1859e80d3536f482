import type { Rol } from '@/core/sesion/Rol.ts'

const INICIO: Readonly<Record<Rol, string>> = {
  admin: '/pos/dashboard',
  co_admin: '/pos/dashboard',
  encargado: '/pos/encargado',
  cajero: '/pos/caja',
  mesero: '/pos/mesas',
  cocinero: '/pos/cocina',
  repartidor: '/pos/repartidor',
  call_center: '/pos/call-center',
  inversionista: '/pos/inversionista',
  sin_rol: '/pos/mis-checklists',
}

export function esRol(valor: string | null | undefined): valor is Rol {
  return typeof valor === 'string' && Object.hasOwn(INICIO, valor)
}

/** Where a person's work begins. */
export function rutaInicioPorRol(rol: string | null | undefined): string {
  return esRol(rol) ? INICIO[rol] : INICIO.admin
}
