import type { Database } from '@/core/backend/esquema.ts'

type Fila = Database['public']['Tables']['branches']['Row']

/** A branch as it is stored, for whoever administers it. */
export type SucursalGuardada = Pick<
  Fila,
  | 'id'
  | 'name'
  | 'slug'
  | 'address'
  | 'phone'
  | 'whatsapp'
  | 'lat'
  | 'lng'
  | 'checar_donde_sea'
  | 'timezone'
  | 'is_active'
  | 'delivery_zone'
  | 'pagina'
  | 'pagina_apagada'
  | 'resena_url'
  | 'mp_terminales'
>
