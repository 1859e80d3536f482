import type { Fila } from '@/core/backend/Fila.ts'

/** When and how a branch takes orders from outside the house. Times are `HH:MM`. */
export type AjustesPedidos = Pick<
  Fila<'business_settings'>,
  | 'id'
  | 'web_enabled'
  | 'delivery_enabled'
  | 'pickup_enabled'
  | 'delivery_fee'
  | 'delivery_min_order'
  | 'envio_gratis'
  | 'web_open_time'
  | 'web_close_time'
  | 'web_schedule_days'
>

/** Changes of the branch's row; `envio_gratis` goes with the fee. */
export type CambiosDeAjustes = Partial<Omit<AjustesPedidos, 'id'>>
