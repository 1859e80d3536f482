import { ALINEAR, AVANZAR, CORTAR, INICIAR, tamano } from '@/printing/escpos/ordenes.ts'

/** What a printer prints to show which address it has. */
export function paginaIdentificacion(ip: string): string {
  return [
    INICIAR,
    ALINEAR.centro,
    'Tavrix - esta comandera es',
    `${tamano(2, 2)}${ip}${tamano(1, 1)}`,
    '',
    'En la pantalla toca "Usar esta"',
    'junto a esta IP.',
    AVANZAR,
    CORTAR,
  ].join('\n')
}
