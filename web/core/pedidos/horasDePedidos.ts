import type { Fila } from '@/core/backend/Fila.ts'
import type { Horas } from '@/core/fechas/jornada.ts'

type Ajustes = Partial<Pick<Fila<'business_settings'>, 'web_open_time' | 'web_close_time'>>

/** In which hours a branch takes orders from outside. */
export const horasDePedidos = (ajustes: Ajustes | null): Horas => ({
  abre: (ajustes?.web_open_time ?? '00:00').slice(0, 5),
  cierra: (ajustes?.web_close_time ?? '23:59').slice(0, 5),
})
