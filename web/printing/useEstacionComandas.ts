/*
 * Puts the kitchen-ticket station together from smaller hooks. The branch's settings, this
 * device's own choices and its ability to print become one `config`, from which the print engine,
 * the warnings and the state draw. `activa` is the gate: it carries the branch id only when all
 * conditions for printing hold, and otherwise hands null to the engine and the heartbeat. The
 * general printer is also stored on the device, for use before the settings are read.
 */
import { useEffect, useMemo } from 'react'
import { filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { guardarComanderaLocal } from '@/printing/comanda/comanderaLocal.ts'
import { anchoLineaDe, destinoDeImpresora, impresoraDeDestino } from '@/printing/comandera/impresoraConfig.ts'
import { useComandera } from '@/printing/comandera/useComandera.ts'
import type { ComandaReciente, EstacionComandas } from '@/printing/EstacionComandas.ts'
import { avisosEstacion } from '@/printing/estacion/avisosEstacion.ts'
import { estadoEstacion } from '@/printing/estacion/EstadoEstacion.ts'
import { hayImpresoraLocal } from '@/printing/estacion/hayImpresoraLocal.ts'
import type { ConfigEstacion } from '@/printing/estacion/repartirPorArea.ts'
import { useEleccionesDeEquipo } from '@/printing/estacion/useEleccionesDeEquipo.ts'
import { useImpresionDeEquipo } from '@/printing/estacion/useImpresionDeEquipo.ts'
import { resumenImpresoras, useLatido } from '@/printing/estacion/useLatido.ts'
import { useMotorComandas } from '@/printing/estacion/useMotorComandas.ts'
import { imprimirPruebaComandera } from '@/printing/imprimirPruebaComandera.ts'

interface OpcionesEstacion {
  /** Called with every ticket that did not come out. */
  readonly alFallar?: (comanda: ComandaReciente) => void
}

/** Prints the branch's kitchen tickets from this till for as long as the screen is open. */
export function useEstacionComandas(
  branchId: string | null | undefined,
  { alFallar }: OpcionesEstacion = {},
): EstacionComandas {
  // An empty id counts as no branch, so the hooks below get either a real id or null.
  const sucursal = branchId || null
  const { ajuste, usaComandera, anchoMm, areas, general: deSucursal, refrescar } = useComandera(sucursal)
  // Two tills that know different areas would print the same dish in two places.
  useRealtimeSubscription(['work_areas'], refrescar, 'estacion-areas', {
    filtro: filtroSucursal(sucursal),
    activo: usaComandera,
  })
  const { cocina, encendida, cambiarEncendida } = useEleccionesDeEquipo(sucursal)
  const { imprime, locales, revisar } = useImpresionDeEquipo(usaComandera)

  // Memoized so that the engine gets the same object until one of its inputs changes. The branch's
  // general printer goes first; the one chosen on this device serves only where the branch has
  // none.
  const config = useMemo(
    (): ConfigEstacion => ({
      areas: new Map(areas.map((area) => [area.id, area])),
      general: deSucursal ?? impresoraDeDestino(cocina, anchoMm),
      locales,
    }),
    [areas, deSucursal, cocina, anchoMm, locales],
  )
  const { general } = config
  const hayImpresora = hayImpresoraLocal(config)
  // The branch must use tickets, this device must be able to print, a printer must be within its
  // reach and the station must be switched on. If one is missing, this is null.
  const activa = usaComandera && imprime && hayImpresora && encendida ? sucursal : null
  const { recientes, imprimiendo, ultimoFallo, reimprimir } = useMotorComandas({
    branchId: activa,
    config,
    refrescar,
    alFallar,
  })
  const estado = estadoEstacion({
    usaComandera,
    imprime,
    hayImpresora,
    encendida,
    imprimiendo,
    fallo: ultimoFallo !== null,
  })
  useLatido({ branchId: activa, impresoras: resumenImpresoras(general, areas), estado })

  // Nothing is stored before the settings were read: what this device knew before still serves.
  const conocida = ajuste && sucursal
  // A branch that does not use tickets stores null, which replaces a printer remembered from
  // before.
  const destinoGeneral = usaComandera ? destinoDeImpresora(general) : null
  const anchoGeneral = general?.anchoMm ?? anchoMm
  // Depends on the destination and width rather than on `general`, so a rebuilt printer object
  // with the same content does not store again. `conocida` is both the condition and the branch id
  // to store under.
  useEffect(() => {
    if (conocida) guardarComanderaLocal(destinoGeneral, anchoGeneral, conocida)
  }, [conocida, destinoGeneral, anchoGeneral])

  return {
    estado,
    usaComandera,
    anchoMm,
    general,
    areas,
    avisos: usaComandera ? avisosEstacion(config) : [],
    encendida,
    recientes,
    ultimoFallo,
    cambiarEncendida,
    reimprimir,
    // Without an argument the test goes to the general printer. A default value applies only to
    // undefined, hence the changes between null and undefined.
    imprimirPrueba: (impresora = general ?? undefined, area) =>
      imprimirPruebaComandera(destinoDeImpresora(impresora ?? null), anchoLineaDe(impresora ?? null), area),
    reintentarQz: revisar,
  }
}
