import { avisar } from '@/ui/avisos.tsx'

/** Staff clock in within some 50 m of a branch, and this is where it is measured from. */
const EXACTA_M = 50

/** "12 m", "2.5 km" */
const textoMargen = (metros: number): string =>
  metros < 1_000 ? `${Math.ceil(metros)} m` : `${(metros / 1_000).toFixed(1)} km`

/** Warns of a place that stands in a form now, where it can still be moved, and gives whether it is exact. */
export function avisarDeMargen(metros: number): boolean {
  if (metros <= EXACTA_M) return true
  avisar.alerta(`Esta ubicación puede fallar por ${textoMargen(metros)}`, {
    descripcion: 'Un celular con GPS, en el restaurante, la da casi exacta; también puedes escribirla.',
  })
  return false
}
