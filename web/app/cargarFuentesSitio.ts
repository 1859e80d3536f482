import { cargarHojaDeFuentes } from '@/core/tema/cargarFuentes.ts'
import { hojaDeFuentes } from '@/core/tema/hojaDeFuentes.ts'

/** The fonts that every restaurant's face may use, whatever its theme. */
export function cargarFuentesSitio(): void {
  cargarHojaDeFuentes(hojaDeFuentes('Anton', 'Caveat:wght@600;700'), 'sitio')
  cargarHojaDeFuentes(hojaDeFuentes('Space+Mono:wght@400;700'), 'sitio')
  cargarHojaDeFuentes(
    hojaDeFuentes('Shippori+Mincho:wght@400;500;600', 'Zen+Kaku+Gothic+New:wght@300;400;500'),
    'sitio',
  )
}
