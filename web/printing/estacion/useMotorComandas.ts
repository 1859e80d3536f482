import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { crearRecargador } from '@/core/cambios/crearRecargador.ts'
import { filtroSucursal } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import type { ComandaReciente } from '@/printing/EstacionComandas.ts'
import { backendEstacion } from '@/printing/estacion/backendEstacion.ts'
import {
  crearEstacionComandas,
  LLEGO_APAGADA,
  type MotorComandas,
  SE_CANCELO,
} from '@/printing/estacion/crearEstacionComandas.ts'
import type { ConfigEstacion } from '@/printing/estacion/repartirPorArea.ts'
import { etiquetaComanda } from '@/printing/etiquetaComanda.ts'
import { imprimirComanda, type ResultadoImpresion } from '@/printing/imprimirComanda.ts'
import { avisar } from '@/ui/avisos.tsx'

/** The change feed tells of new rounds. While it is down, looking this often finds them. */
const ENTRE_REVISIONES_MS = 20_000
/**
 * Waits for the other lines of a round, which are written together: one look is enough for all. The kitchen waits too.
 */
const ESPERA_MS = 50

/** The cashier may be busy with a guest, and the cooks are making it. */
const CANCELADA_MS = 60_000

interface OpcionesDeMotor {
  /** The station's branch; null while the station does not run. */
  readonly branchId: string | null
  readonly config: ConfigEstacion
  /** Reads what `config` is made of anew. */
  readonly refrescar: () => Promise<unknown>
  readonly alFallar?: (comanda: ComandaReciente) => void
}

/** Runs the branch's print station while the screen wants it. */
export function useMotorComandas({ branchId, config, refrescar, alFallar }: OpcionesDeMotor) {
  const motor = useRef<MotorComandas | null>(null)
  const [recientes, setRecientes] = useState<readonly ComandaReciente[]>([])
  const [enCurso, setEnCurso] = useState(0)
  /**
   * The last ticket of each printer that fails: what comes out at the bar says nothing of the kitchen's, but the kitchen's next one
   * does, whichever printer it has by then.
   */
  const [fallidas, setFallidas] = useState<readonly ComandaReciente[]>([])
  const ultimoFallo = fallidas[0] ? fallidas[0].error || 'Error al imprimir' : null
  const anotarSalida = ({ destino, comanda: { area } }: ComandaReciente, ...fallida: ComandaReciente[]) =>
    setFallidas((antes) => [
      ...fallida,
      ...antes.filter((una) => una.destino !== destino && una.comanda.area !== area),
    ])
  const leerConfig = useEffectEvent(() => config)
  const ponerAlDia = useEffectEvent(async () => {
    await refrescar()
    // What was read is in `config` once the page has been drawn with it.
    await new Promise((seguir) => setTimeout(seguir, ESPERA_MS))
  })
  const alTerminar = useEffectEvent((reciente: ComandaReciente) => {
    anotarSalida(reciente, ...(reciente.ok ? [] : [reciente]))
    // After a pause dozens of tickets may not have been printed: one message leads to the list.
    const yaDicho = reciente.error === LLEGO_APAGADA && ultimoFallo === LLEGO_APAGADA
    if (!reciente.ok && !yaDicho) alFallar?.(reciente)
  })
  const revisar = useRef<() => void>(null)

  useEffect(() => {
    if (!branchId) return
    const nuevo = crearEstacionComandas({
      ...backendEstacion(branchId),
      branchId,
      almacen: { get: recordado, set: recordar },
      config: () => leerConfig(),
      ponerAlDia: () => ponerAlDia(),
      async imprimir(comanda, impresora, anchoLinea) {
        setEnCurso((cuantas) => cuantas + 1)
        const resultado = await imprimirComanda(comanda, { impresora, anchoLinea })
        setEnCurso((cuantas) => cuantas - 1)
        return resultado
      },
      alCancelar: (comanda) =>
        avisar.error('Se canceló, y la comanda ya está impresa: avisa a cocina', {
          lista: [etiquetaComanda(comanda)],
          duracionMs: CANCELADA_MS,
        }),
      alTerminar(reciente) {
        setRecientes(nuevo.recientes())
        alTerminar(reciente)
      },
      ahora: ahoraServidor,
    })
    motor.current = nuevo
    setRecientes(nuevo.recientes())
    let sinNoticia = false
    const recargador = crearRecargador(async () => {
      const porReloj = sinNoticia
      sinNoticia = false
      await nuevo.revisar(porReloj).catch((causa) => console.error('[comandera] revisar', causa))
      setRecientes(nuevo.recientes())
    })
    revisar.current = recargador.ya
    recargador.ya()
    const ronda = setInterval(() => {
      sinNoticia = true
      recargador.ya()
    }, ENTRE_REVISIONES_MS)
    return () => {
      clearInterval(ronda)
      recargador.cancelar()
      nuevo.detener()
      motor.current = null
      revisar.current = null
    }
  }, [branchId])

  useRealtimeSubscription(['order_items'], () => revisar.current?.(), 'estacion-comandas', {
    filtro: filtroSucursal(branchId),
    activo: branchId !== null,
    esperaMs: ESPERA_MS,
  })

  async function reimprimir(clave?: string): Promise<ResultadoImpresion> {
    if (!motor.current) return { ok: false, error: 'La comandera no está lista en este equipo.' }
    const resultado = await motor.current.reimprimir(clave)
    const reciente = clave ? recientes.find((una) => una.clave === clave) : recientes[0]
    if (reciente && (resultado.ok || resultado.error === SE_CANCELO)) anotarSalida(reciente)
    setRecientes(motor.current?.recientes() ?? [])
    return resultado
  }

  return { recientes, imprimiendo: enCurso > 0, ultimoFallo, reimprimir }
}
