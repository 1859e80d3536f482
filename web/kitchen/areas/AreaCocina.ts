import type { Fila } from '@/core/backend/Fila.ts'

/** A preparation area as the administration sees it. */
export interface AreaCocina
  extends Pick<
    Fila<'work_areas'>,
    | 'id'
    | 'name'
    | 'is_active'
    | 'branch_id'
    | 'impresora_tipo'
    | 'impresora_host'
    | 'impresora_puerto'
    | 'impresora_nombre'
    | 'impresora_ancho_mm'
  > {
  /** Empty when it could not be read. */
  readonly pin_code: string
}

export interface FormaArea {
  readonly name: string
  readonly pin_code: string
  readonly is_active: boolean
}

/** What keeps an area from being saved; null when nothing does. */
export function validarArea(
  { name, pin_code }: FormaArea,
  otras: readonly Pick<AreaCocina, 'pin_code'>[],
): string | null {
  if (!name.trim() || !pin_code.trim()) return 'Nombre y PIN son requeridos'
  // The keypad of a kitchen's screen has digits alone.
  if (!/^\d{4,10}$/.test(pin_code.trim())) return 'El PIN lleva de 4 a 10 números'
  return otras.some((otra) => otra.pin_code === pin_code) ? 'Este PIN ya está en uso por otra área' : null
}
