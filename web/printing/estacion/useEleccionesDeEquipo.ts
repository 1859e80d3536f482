/*
 * Keeps a component in step with two choices held in this device's memory, the station switch and
 * the kitchen printer. Both are read as snapshots under one shared subscription.
 */
import { useReducer, useSyncExternalStore } from 'react'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { EVENTO_IMPRESORA_COCINA, impresoraCocina } from '@/printing/impresoraCocina.ts'
import { EVENTO_IMPRESORA_TICKET } from '@/printing/impresoraTicket.ts'

const EVENTOS = [EVENTO_IMPRESORA_COCINA, EVENTO_IMPRESORA_TICKET, 'storage']

/** What was chosen on this device for its print station, in this tab or another one. */
export function useEleccionesDeEquipo(branchId: string | null) {
  // `storage` never reaches the tab that wrote, so this counter redraws it after the switch is
  // turned.
  const [, releer] = useReducer((vez: number) => vez + 1, 0)
  const clave = `estacion-comandas-activa:${branchId}`
  // Anything but a stored '0' counts as on, so a device where nobody chose is on.
  const encendida = useSyncExternalStore(suscribir, () => branchId !== null && recordado(clave) !== '0')
  const cocina = useSyncExternalStore(suscribir, impresoraCocina)
  return {
    cocina,
    encendida,
    cambiarEncendida(valor: boolean): void {
      if (branchId) recordar(clave, valor ? '1' : '0')
      releer()
    },
  }
}

function suscribir(oyente: () => void): () => void {
  for (const evento of EVENTOS) window.addEventListener(evento, oyente)
  return () => {
    for (const evento of EVENTOS) window.removeEventListener(evento, oyente)
  }
}
