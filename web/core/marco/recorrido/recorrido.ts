import { useEffect, useState } from 'react'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'

export const EVENTO_INICIAR_RECORRIDO = 'tavrix:iniciar-recorrido'
const EVENTO_RECORRIDO_ABIERTO = 'tavrix:recorrido-abierto'

/** A start that no panel has taken yet, because the screen that brings one is still on its way. */
let porEmpezar = false

/** Opens the guided tour of the panel, wherever in the page it is mounted. */
export function iniciarRecorrido(): void {
  porEmpezar = true
  window.dispatchEvent(new Event(EVENTO_INICIAR_RECORRIDO))
}

/** Whether the tour is to begin now; only the first who asks hears yes. */
export function tomarInicio(): boolean {
  const empieza = porEmpezar
  porEmpezar = false
  return empieza
}

export function avisarRecorridoAbierto(abierto: boolean): void {
  window.dispatchEvent(new CustomEvent(EVENTO_RECORRIDO_ABIERTO, { detail: abierto }))
}

/** Whether the guided tour runs at this moment. */
export function useRecorridoAbierto(): boolean {
  const [abierto, setAbierto] = useState(false)
  useEffect(() => {
    const alCambiar = (evento: Event) => setAbierto((evento as CustomEvent<boolean>).detail)
    window.addEventListener(EVENTO_RECORRIDO_ABIERTO, alCambiar)
    return () => window.removeEventListener(EVENTO_RECORRIDO_ABIERTO, alCambiar)
  }, [])
  return abierto
}

const claveVisto = (idUsuario: string) => claveAlmacenamiento(`recorrido-visto-${idUsuario}`)

/** Remembers that this person saw or declined the tour, so that nobody offers it again. */
export function marcarRecorridoVisto(idUsuario: string | undefined): void {
  if (idUsuario) recordar(claveVisto(idUsuario), '1')
}

export function recorridoVisto(idUsuario: string): boolean {
  return recordado(claveVisto(idUsuario)) !== null
}
