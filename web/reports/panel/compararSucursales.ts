import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { jornada } from '@/core/fechas/jornada.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { leerServicio } from '@/core/sucursal/useServicio.ts'
import type { SucursalConNombre } from '@/finance/ventas/conLasCerradas.ts'
import { leerVentasPeriodo } from '@/finance/ventas/VentasPeriodo.ts'

export interface VentaDeSucursal {
  readonly hoy: number
  readonly cuentas: number
  readonly mes: number
}

export const NADA: VentaDeSucursal = { hoy: 0, cuentas: 0, mes: 0 }

export const sumar = (ventas: readonly VentaDeSucursal[]): VentaDeSucursal =>
  ventas.reduce(
    (suma, { hoy, cuentas, mes }) => ({
      hoy: suma.hoy + hoy,
      cuentas: suma.cuentas + cuentas,
      mes: suma.mes + mes,
    }),
    NADA,
  )

/**
 * What each has sold on the day that it serves, and since the first of its month: after midnight one's evening goes on, and another
 * has had breakfast.
 */
export async function compararSucursales(
  sucursales: readonly SucursalConNombre[],
  servicioDe = leerServicio,
): Promise<ReadonlyMap<string, VentaDeSucursal>> {
  const ahora = new Date(ahoraServidor())
  const hoyEn = new Map(
    await Promise.all(
      sucursales.map(async ({ id, timezone }) => {
        const servicio = await servicioDe(id)
        const zona = timezone ?? zonaHorariaEmpresa()
        return [id, servicio ? jornada(servicio, zona, ahora) : fechaEnZona(ahora, zona)] as const
      }),
    ),
  )
  const fechas = [...hoyEn.values()].toSorted()
  const [primera = '', ultima = ''] = [fechas[0], fechas.at(-1)]
  const { dias } = await leerVentasPeriodo([...hoyEn.keys()], `${primera.slice(0, 7)}-01`, masDias(ultima, 1))
  const ventas = new Map<string, VentaDeSucursal>()
  for (const { branch_id, dia, venta, cuentas } of dias) {
    const hoy = hoyEn.get(branch_id) ?? ''
    if (dia.slice(0, 7) < hoy.slice(0, 7)) continue
    const deHoy = dia < hoy ? NADA : { hoy: venta, cuentas }
    ventas.set(branch_id, sumar([ventas.get(branch_id) ?? NADA, { ...NADA, ...deHoy, mes: venta }]))
  }
  return ventas
}
