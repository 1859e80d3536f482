import { useCallback, useEffect, useRef, useState } from 'react'
import { useAlDia } from '@/core/conexion/useAlDia.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { leerSucursales, type Puesto } from '@/core/sucursal/leerSucursales.ts'
import { elegirSucursal, recordarSucursal, sucursalesRecordadas } from '@/core/sucursal/sucursalElegida.ts'

interface Sucursales {
  /** Whose branches these are: one person's in one restaurant. */
  readonly de: string
  readonly lista: readonly Sucursal[]
  readonly elegida: string | null
  readonly completa: boolean
}

const NINGUNA = { de: '', lista: [], elegida: null, completa: true }

/** The branches of a person at work, and the one chosen among them. Another person starts with none. */
export function useSucursales(puesto: Puesto | null, sinConexion: boolean) {
  const de = puesto ? `${puesto.userId}/${puesto.companyId}` : ''
  const [leidas, setLeidas] = useState<Sucursales>(NINGUNA)
  const actuales = leidas.de === de ? leidas : { ...NINGUNA, de }
  const ultimaCarga = useRef(0)

  const leer = useCallback(
    async (alDia: boolean) => {
      const estaCarga = ++ultimaCarga.current
      if (!puesto) return
      const lista = await leerSucursales(puesto, sinConexion)
      if (estaCarga !== ultimaCarga.current) return
      const recordadas = sucursalesRecordadas(puesto)
      setLeidas((previas) => {
        const suyas = previas.de === de ? previas : NINGUNA
        // A failed reading takes nobody's branch away.
        const nuevas = lista ?? suyas.lista
        // Closed meanwhile: a till that went on in another branch by itself would sell there without a word.
        if (alDia && suyas.elegida && !nuevas.some(({ id }) => id === suyas.elegida)) return previas
        const elegida = elegirSucursal(nuevas, [suyas.elegida, ...recordadas])
        const leidas = { de, lista: nuevas, elegida, completa: lista !== null }
        return JSON.stringify(leidas) === JSON.stringify(previas) ? previas : leidas
      })
    },
    [puesto, de, sinConexion],
  )
  const cargar = useCallback(() => leer(false), [leer])
  useEffect(() => void cargar(), [cargar])
  // Tickets carry the branch's telephone and address.
  useAlDia(() => leer(true), { oculta: true })
  useReintento(!actuales.completa, cargar)

  const actual = actuales.lista.find(({ id }) => id === actuales.elegida) ?? null
  const idActual = actual?.id
  useEffect(() => {
    if (puesto && idActual) recordarSucursal(puesto, idActual)
  }, [puesto, idActual])

  const elegir = useCallback((id: string) => setLeidas((previas) => ({ ...previas, elegida: id })), [])
  // Nobody is told that they have no branch before somebody has said so.
  const sinSaber = leidas.de !== de || (!leidas.completa && leidas.lista.length === 0)
  return { ...actuales, actual, cargando: puesto !== null && sinSaber, elegir, cargar }
}
