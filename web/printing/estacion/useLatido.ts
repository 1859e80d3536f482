/*
 * Reports this device to the backend as a running print station, at once and then every minute
 * while it has a branch. A new branch or another printer summary restarts the effect and is told
 * immediately, whereas a new `estado` waits for the next beat.
 */
import { useEffect, useEffectEvent } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { idDispositivo } from '@/core/local/idDispositivo.ts'
import { sistemaDelEquipo } from '@/core/local/sistemaDelEquipo.ts'
import type { AreaConImpresora } from '@/printing/comandera/AjusteComandera.ts'
import { destinoDeImpresora } from '@/printing/comandera/impresoraConfig.ts'
import type { EstadoEstacion } from '@/printing/estacion/EstadoEstacion.ts'
import type { ImpresoraConfig } from '@/printing/ImpresoraConfig.ts'
import { etiquetaDestino } from '@/printing/transporte/etiquetaDestino.ts'
import { puenteCaja } from '@/printing/transporte/puenteCaja.ts'

/**
 * One lost beat leaves a gap of two minutes, still under the three after which the others warn.
 */
const ENTRE_LATIDOS_MS = 60_000

interface Latido {
  /** The station's branch; null while the station does not run. */
  readonly branchId: string | null
  /**
   * Text compares by value, so an equal summary built anew does not restart the effect.
   */
  readonly impresoras: string
  readonly estado: EstadoEstacion
}

/** Tells the other terminals that somebody prints; they warn after three minutes without a word. */
export function useLatido({ branchId, impresoras, estado }: Latido): void {
  // Reads the printers and state of the latest render, so the timer never repeats those it started
  // with.
  const latir = useEffectEvent((p_branch: string) =>
    rpcSeguro('latido_comandera', {
      p_branch,
      p_device: idDispositivo(),
      p_nombre: nombreEquipo(),
      p_impresora: impresoras,
      p_estado: estado,
    }),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of printers is told at once
  useEffect(() => {
    if (!branchId) return
    void latir(branchId)
    const latidos = setInterval(() => latir(branchId), ENTRE_LATIDOS_MS)
    return () => clearInterval(latidos)
  }, [branchId, impresoras])
}

export function resumenImpresoras(
  general: ImpresoraConfig | null,
  areas: readonly AreaConImpresora[],
): string {
  return [{ nombre: 'General', impresora: general }, ...areas]
    .flatMap(({ nombre, impresora }) => {
      // An area without a destination drops out; with none at all the summary is an empty string.
      const destino = destinoDeImpresora(impresora)
      return destino ? `${nombre}: ${etiquetaDestino(destino)}` : []
    })
    .join(' · ')
}

function nombreEquipo(): string {
  return puenteCaja() ? 'Caja de Windows' : `Navegador (${sistemaDelEquipo() ?? 'equipo'})`
}
