import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { servicioActual, zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { jornada } from '@/core/fechas/jornada.ts'

/**
 * The day whose hours a closing ends: after midnight yesterday's, as long as they last. No open drawer counts here: where
 * orders have ended at ten, "today" would close an evening that is over, and the next day's would come.
 */
export const hoyDePedidos = (): string =>
  jornada({ ...servicioActual(), cajas: [] }, zonaHorariaActiva(), new Date(ahoraServidor()))
