import { useCallback, useEffect, useRef, useState } from 'react'
import { useAlDia } from '@/core/conexion/useAlDia.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { leerSucursales, type Puesto } from '@/core/sucursal/leerSucursales.ts'
import { elegirSucursal, recordarSucursal, sucursalesRecordadas } from '@/core/sucursal/sucursalElegida.ts'

const abierta = ({ is_active }: Sucursal) => is_active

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
        const suya = nuevas.find(({ id }) => id === suyas.elegida)
        const enLibros =
          suya && !abierta(suya) && suyas.lista.some((una) => una.id === suya.id && !abierta(una))
        if (alDia && suyas.elegida && !enLibros && !suya?.is_active) return previas
        const elegida = enLibros
          ? suya.id
          : elegirSucursal(nuevas.filter(abierta), [suyas.elegida, ...recordadas])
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
  // Whoever has looked into the books of a closed branch works in an open one.
  const idActual = actual?.is_active ? actual.id : null
  useEffect(() => {
    if (puesto && idActual) recordarSucursal(puesto, idActual)
  }, [puesto, idActual])

  const elegir = useCallback(
    (id: string | null) =>
      setLeidas((previas) => ({
        ...previas,
        elegida:
          id ?? elegirSucursal(previas.lista.filter(abierta), puesto ? sucursalesRecordadas(puesto) : []),
      })),
    [puesto],
  )
  // Nobody is told that they have no branch before somebody has said so.
  const sinSaber = leidas.de !== de || (!leidas.completa && leidas.lista.length === 0)
  return { ...actuales, actual, cargando: puesto !== null && sinSaber, elegir, cargar }
}
