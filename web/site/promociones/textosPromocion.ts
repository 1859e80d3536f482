import { SEMANA } from '@/core/fechas/semana.ts'

const DIAS_DE_LA_SEMANA = 7

/** "2x1 en rollos" gives "2×1", "3 X $99" gives "3×$99", a name without such figures nothing. */
export function ofertaDePromocion(nombre: string): string | null {
  const hallada = /(\d+)\s*[x×]\s*(\$?\d+)/i.exec(nombre)
  return hallada ? `${hallada[1]}×${hallada[2]}` : null
}

export function diasDePromocion(dias: readonly string[] | null): string {
  if (!dias?.length || dias.length === DIAS_DE_LA_SEMANA) return 'Todos los días'
  return dias.map((dia) => SEMANA.find(({ clave }) => clave === dia)?.nombre ?? dia).join(', ')
}

export function horasDePromocion(desde: string | null, hasta: string | null): string | null {
  return desde && hasta ? `${horaDe12(desde)} – ${horaDe12(hasta)}` : null
}

function horaDe12(texto: string): string {
  const [hora = 0, minutos = 0] = texto.split(':').map(Number)
  return `${((hora + 11) % 12) + 1}:${String(minutos).padStart(2, '0')} ${hora < 12 ? 'am' : 'pm'}`
}

export function dondeAplica(recoger: boolean, domicilio: boolean): string {
  if (recoger) return domicilio ? 'Recoger o a domicilio' : 'Solo recoger en sucursal'
  return domicilio ? 'A domicilio' : 'Solo en sucursal'
}
