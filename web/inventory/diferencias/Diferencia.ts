import { agrupar } from '@/core/colecciones/agrupar.ts'

/** Something about money that the till or the backend noted for the managers, and nobody has looked at yet. */
export interface Diferencia {
  readonly id: string
  /** Who charged or counted; null where the backend noted it by itself. */
  readonly quien: string | null
  readonly motivo: string
  /** Which account, what and how much, as the till has noted it. */
  readonly que: string | null
  readonly created_at: string
  /** What the cashier says about it. */
  readonly nota: string | null
  /** By how much the till was off, where that is known: what was charged less than the menu asks, or moved in a closing. */
  readonly importe: number | null
}

interface GrupoDeDiferencias {
  readonly clave: string
  readonly quien: string | null
  readonly motivo: string
  readonly ids: readonly string[]
  readonly ultima: string
  readonly cuales: readonly string[]
  readonly notas: readonly string[]
  readonly importe: number | null
}

/** By cashier and reason: an evening without network leaves hundreds. They come the latest first. */
export function agruparDiferencias(diferencias: readonly Diferencia[]): GrupoDeDiferencias[] {
  return [...agrupar(diferencias, ({ quien, motivo }) => JSON.stringify([quien, motivo]))].map(
    ([clave, suyas]) => {
      const importes = suyas.flatMap(({ importe }) => importe ?? [])
      return {
        clave,
        quien: suyas[0].quien,
        motivo: suyas[0].motivo,
        ids: suyas.map(({ id }) => id),
        ultima: suyas[0].created_at,
        cuales: suyas.flatMap(({ que }) => que ?? []),
        notas: [...new Set(suyas.flatMap(({ nota }) => nota ?? []))],
        importe: importes.length > 0 ? importes.reduce((suma, importe) => suma + importe, 0) : null,
      }
    },
  )
}
