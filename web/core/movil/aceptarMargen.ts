import { confirmar } from '@/ui/confirmar.tsx'

/** Staff clock in within some 50 m of a branch: a place that may lie further off is taken only after a yes. */
const EXACTA_M = 50

/** "12 m", "2.5 km" */
export const textoMargen = (metros: number): string =>
  metros < 1_000 ? `${Math.ceil(metros)} m` : `${(metros / 1_000).toFixed(1)} km`

export async function aceptarMargen(metros: number): Promise<boolean> {
  if (metros <= EXACTA_M) return true
  return confirmar({
    titulo: `Esta ubicación puede fallar por ${textoMargen(metros)}`,
    texto:
      'Este equipo no la conoce mejor. Un celular con GPS, en el restaurante, la da casi exacta; también puedes escribirla.',
    accion: 'Usarla así',
    regreso: 'No usarla',
  })
}
