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
  /** The area has no printer of its own, so the general one prints. */
  readonly sinImpresora: boolean
  /** What whoever takes the paper has to know of others. */
  readonly nota: string | null
  /** Whether its printer cannot be used from here: another computer may have it. */
  readonly deOtraPc: boolean
}

/** The general printer's part first, then the areas' by name. `sigueAparte`: areas that keep theirs although they are off. */
export function repartirPorArea(
  ronda: RondaCocina,
  config: ConfigEstacion,
  sigueAparte = (_area: string) => false,
): ParteComanda[] {
  return conRepetidos(partesDe(ronda, config, sigueAparte))
}

function partesDe(
  ronda: RondaCocina,
  config: ConfigEstacion,
  sigueAparte: (area: string) => boolean,
): ParteComanda[] {
  const porArea = new Map<string, RenglonDePedido[]>()
  for (const renglon of ronda.renglones) {
    const areas = areasDe(renglon, (id) => config.areas.has(id) || sigueAparte(id))
    for (const area of areas) porArea.set(area, [...(porArea.get(area) ?? []), renglon])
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
      const impresora = propia ?? config.general
      const sinImpresora = area !== undefined && !propia
      const deOtraPc = !impresoraUsableAqui(impresora, config.locales)
      return { ...parte, impresora, sinImpresora, nota: null, deOtraPc }
    })
    .sort(
      (a, b) =>
        Number(b.areaId === AREA_GENERAL) - Number(a.areaId === AREA_GENERAL) ||
        (a.areaNombre ?? '').localeCompare(b.areaNombre ?? ''),
    )
}

/**
 * A dish of two areas that share a printer comes out of it twice, for each to have its own paper. Whoever takes both has to
 * know that it is one.
 */
function conRepetidos(partes: readonly ParteComanda[]): ParteComanda[] {
  return partes.map((parte) => {
    const destino = destinoDeImpresora(parte.impresora)
    const repetidos = partes.flatMap((otra) => {
      if (otra === parte || !otra.areaNombre || destinoDeImpresora(otra.impresora) !== destino) return []
      const suyos = otra.renglones.filter((renglon) => parte.renglones.includes(renglon))
      const nombres = suyos.map(({ product_name }) => product_name).join(', ')
      return nombres ? `Es lo mismo que sale en la comanda de ${otra.areaNombre}: ${nombres}` : []
    })
    return repetidos.length > 0 ? { ...parte, nota: repetidos.join('. ') } : parte
  })
}

/**
 * The printer for what the right one has not printed, and how a ticket names it: the general one, or any that can be used
 * from here.
 */
export function impresoraDeRelevo({ general, areas, locales }: ConfigEstacion): {
  readonly impresora: ImpresoraConfig
  readonly cual: string
} | null {
  if (general && impresoraUsableAqui(general, locales)) return { impresora: general, cual: 'la general' }
  for (const { nombre, impresora } of areas.values()) {
    if (impresora && impresoraUsableAqui(impresora, locales)) return { impresora, cual: `la de ${nombre}` }
  }
  return null
}

function areasDe({ products }: RenglonDePedido, esParte: (area: string) => boolean): string[] {
  const suyas = new Set([products?.work_area_id, ...(products?.areas_extra ?? [])])
  const activas = [...suyas].filter((id) => typeof id === 'string').filter(esParte)
  if (activas.length > 0) return activas
  return products?.no_va_a_cocina ? [] : [AREA_GENERAL]
}
