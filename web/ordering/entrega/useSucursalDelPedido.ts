import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { useAhora } from '@/core/conexion/useAhora.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { type EstadoHorario, estadoHorarioWeb } from '@/core/pedidos/estadoHorarioWeb.ts'
import {
  leerSucursalesDelPedido,
  leerSucursalesSinConexion,
  type SucursalDelPedido,
} from '@/ordering/entrega/sucursalesDelPedido.ts'
import { sucursalQueCubre, turnoDeReparto } from '@/ordering/entrega/sucursalQueCubre.ts'
import { ofrece, sucursalQueOfrece } from '@/ordering/entrega/sucursalQueOfrece.ts'
import { recordarSucursalDelCliente, sucursalDelCliente } from '@/site/sucursales/sucursalDelCliente.ts'
import { avisar } from '@/ui/avisos.tsx'

const NINGUNA: readonly SucursalDelPedido[] = []
const claveDeRecoger = () => claveAlmacenamiento('pickup-branch', true)

interface SucursalesDelPedido {
  /** Those that take orders from the site; none also until they are known. */
  readonly todas: readonly SucursalDelPedido[]
  readonly estado: 'cargando' | 'fallida' | 'lista'
  /** The one that will make the order. */
  readonly elegida: SucursalDelPedido | null
  readonly elegir: (id: string) => void
  /** The one that would bring an order there. */
  readonly queCubre: (lugar: Punto) => SucursalDelPedido | null
  /** Where the customer has said that he comes by. */
  readonly deRecoger: SucursalDelPedido | null
  readonly elegirDeRecoger: (id: string) => void
  /** Whether any of them hands orders over in this way. */
  readonly seOfrece: (tipo: 'pickup' | 'delivery') => boolean
  readonly horarioDe: (sucursal: SucursalDelPedido | null) => EstadoHorario
}

/**
 * Which branch makes the order: for a delivery the one that covers the address, else the one where the customer comes by, or
 * from which he ordered last.
 */
export function useSucursalDelPedido(
  empresa: string,
  tipo: 'pickup' | 'delivery',
  punto: Punto | null,
): SucursalesDelPedido {
  const { datos, falla } = useLectura({
    clave: ['sucursales-del-pedido', empresa],
    leer: () => leerSucursalesDelPedido(empresa),
    recordada: true,
    // Orders may be taken again by now.
    cadaMs: 5 * 60_000,
  })
  useAhora(30_000)
  const todas = datos ?? NINGUNA
  const conId = (id: string | null) => todas.find((sucursal) => sucursal.id === id) ?? null
  const [ultima, setUltima] = useState(sucursalDelCliente)
  const [paraRecoger, setParaRecoger] = useState(() => recordado(claveDeRecoger()))
  const recordada = conId(paraRecoger)
  const deRecoger = recordada && ofrece('pickup', recordada) ? recordada : null
  const preferida = (tipo === 'pickup' ? deRecoger : null) ?? conId(ultima) ?? todas[0] ?? null
  // Asked anew for each branch that is chosen; until then the last answer holds, or the choice would go back and forth.
  const [porQuien, setPorQuien] = useState<string | null>(null)
  const { data: sinConexion } = useQuery({
    queryKey: ['sucursales-sin-conexion', empresa, porQuien],
    queryFn: () => leerSucursalesSinConexion(empresa),
    placeholderData: keepPreviousData,
  })
  const horarioDe = (sucursal: SucursalDelPedido | null): EstadoHorario =>
    estadoHorarioWeb({
      ajustes: sucursal?.ajustes ?? null,
      zona: sucursal?.timezone || zonaHorariaEmpresa(),
      cierres: sucursal?.cierres ?? [],
      pausada: sucursal !== null && (sinConexion?.includes(sucursal.id) ?? false),
    })
  const abierta = (sucursal: SucursalDelPedido) => horarioDe(sucursal).open

  // Once the customer has said where he comes by, or where the order goes, that decides and nothing else.
  const decidida =
    tipo === 'pickup'
      ? deRecoger !== null
      : punto !== null && preferida !== null && ofrece('delivery', preferida)
  const elegida = decidida ? preferida : sucursalQueOfrece(tipo, preferida, todas, abierta)
  const id = elegida?.id ?? null
  useEffect(() => setPorQuien(id), [id])
  // One that stands in for a closed one is not where he orders from.
  const propia = elegida === preferida ? id : null
  useEffect(() => {
    if (!propia) return
    recordarSucursalDelCliente(propia)
    setUltima(propia)
  }, [propia])

  const reparten = todas.filter((sucursal) => ofrece('delivery', sucursal))
  const queCubre = (lugar: Punto) =>
    sucursalQueCubre(lugar, reparten, (una) => turnoDeReparto(true, abierta(una)))
  const cubre = tipo === 'delivery' && punto ? queCubre(punto) : null
  const alCubrir = useEffectEvent(() => {
    if (!cubre || cubre.id === id) return
    setUltima(cubre.id)
    if (todas.length > 1) avisar.exito(`Tu pedido lo prepara ${cubre.name}`)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: told once for each branch.
  useEffect(() => alCubrir(), [cubre?.id])

  return {
    todas,
    estado: datos ? 'lista' : falla ? 'fallida' : 'cargando',
    elegida,
    elegir: setUltima,
    queCubre,
    deRecoger,
    elegirDeRecoger(nueva) {
      recordar(claveDeRecoger(), nueva)
      setParaRecoger(nueva)
    },
    seOfrece: (modo) => todas.length === 0 || todas.some((sucursal) => ofrece(modo, sucursal)),
    horarioDe,
  }
}
