/*
 * Turns a promotion's name, hours and channels into short Spanish phrases. Hours come as text such
 * as "13:00:00", of which the seconds are dropped. Channels are recognised by their joined names,
 * so their order matters: dine_in, pickup, delivery.
 */
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import type { CanalPromocion } from '@/menu/promociones/promocionVigente.ts'

/** "2x1 en rollos" gives "2×1", "3 X $99" gives "3×$99", a name without such figures nothing. */
export function ofertaDePromocion(nombre: string): string | null {
  // Takes the first match only; spaces around the sign are dropped, and the i flag lets a capital
  // X pass.
  const hallada = /(\d+)\s*[x×]\s*(\$?\d+)/i.exec(nombre)
  return hallada ? `${hallada[1]}×${hallada[2]}` : null
}

/** "1:00 pm – 10:30 pm", or the one limit that there is. */
export function horasDePromocion(desde: string | null, hasta: string | null): string | null {
  if (desde && hasta) return `${horaDe12(desde)} – ${horaDe12(hasta)}`
  if (desde) return `Desde ${laHora(desde)}`
  // With no upper limit either, the && hands on the null.
  return hasta && `Hasta ${laHora(hasta)}`
}

function horaDe12(texto: string): string {
  const [hora = 0, minutos = 0] = texto.split(':').map(Number)
  // Hour 0 gives (11 % 12) + 1 = 12, hour 12 gives (23 % 12) + 1 = 12, and hour 13 gives (24 % 12)
  // + 1 = 1.
  return `${((hora + 11) % 12) + 1}:${String(minutos).padStart(2, '0')} ${hora < 12 ? 'am' : 'pm'}`
}

function laHora(texto: string): string {
  const hora = horaDe12(texto)
  // The colon keeps 10, 11 and 12 out: "1:00 pm" takes "la", "10:30 pm" takes "las".
  return `${hora.startsWith('1:') ? 'la' : 'las'} ${hora}`
}

const CANALES: Readonly<Record<CanalPromocion, string>> = {
  dine_in: 'en sucursal',
  pickup: 'para recoger',
  delivery: 'a domicilio',
}

/** "para recoger y a domicilio". */
export const canalesEnPalabras = (canales: readonly CanalPromocion[]): string =>
  canales.join() === 'dine_in' ? 'solo en sucursal' : unirConY(canales.map((canal) => CANALES[canal]))

export function dondeAplica(canales: readonly CanalPromocion[]): string {
  switch (canales.join()) {
    case 'pickup':
      return 'Solo recoger en sucursal'
    case 'pickup,delivery':
      return 'Recoger o a domicilio'
    default:
      return conMayuscula(canalesEnPalabras(canales))
  }
}
