import type { AreaConImpresora } from '@/printing/comandera/AjusteComandera.ts'
import { destinoDeImpresora, impresoraUsableAqui } from '@/printing/comandera/impresoraConfig.ts'
import type { RenglonDePedido, RondaCocina } from '@/printing/estacion/rondas.ts'
import type { ImpresoraConfig } from '@/printing/ImpresoraConfig.ts'

/** Stands for the dishes that no area prepares; the backend knows it as null. */
export const AREA_GENERAL = '00000000-0000-0000-0000-000000000000'

/** The printers of the branch, as this computer can use them. */
export interface ConfigEstacion {
  readonly areas: ReadonlyMap<string, AreaConImpresora>
  readonly general: ImpresoraConfig | null
  /** Names of the printers installed on this computer; null while they are unknown. */
  readonly locales: ReadonlySet<string> | null
}

/** What one area prepares of a round. */
export interface ParteComanda {
  readonly clave: string
  readonly ronda: RondaCocina
  readonly areaId: string
  readonly areaNombre: string | null
  readonly renglones: readonly RenglonDePedido[]
  readonly impresora: ImpresoraConfig | null
  readonly nota: string | null
  /** Whether the area's printer is installed on another computer. */
  readonly deOtraPc: boolean
}

/** The general printer's part first, then the areas' by name. */
export function repartirPorArea(ronda: RondaCocina, config: ConfigEstacion): ParteComanda[] {
  const porArea = new Map<string, RenglonDePedido[]>()
  for (const renglon of ronda.renglones) {
    for (const area of areasDe(renglon, config)) porArea.set(area, [...(porArea.get(area) ?? []), renglon])
  }
  return [...porArea]
    .map(([areaId, renglones]) => {
      const area = config.areas.get(areaId)
      const parte = {
        clave: `${ronda.clave}:${areaId}`,
        ronda,
        areaId,
        areaNombre: area?.nombre ?? null,
        renglones,
      }
      const propia = area && destinoDeImpresora(area.impresora) ? area.impresora : null
      if (propia) {
        const deOtraPc = !impresoraUsableAqui(propia, config.locales)
        return { ...parte, impresora: propia, nota: null, deOtraPc }
      }
      const nota = area ? `${area.nombre} sin impresora: salió en la general` : null
      return { ...parte, impresora: config.general, nota, deOtraPc: false }
    })
    .sort(
      (a, b) =>
        Number(b.areaId === AREA_GENERAL) - Number(a.areaId === AREA_GENERAL) ||
        (a.areaNombre ?? '').localeCompare(b.areaNombre ?? ''),
    )
}

function areasDe({ products }: RenglonDePedido, { areas }: ConfigEstacion): string[] {
  const suyas = new Set([products?.work_area_id, ...(products?.areas_extra ?? [])])
  const activas = [...suyas].filter((id) => typeof id === 'string').filter((id) => areas.has(id))
  if (activas.length > 0) return activas
  return products?.no_va_a_cocina ? [] : [AREA_GENERAL]
}
