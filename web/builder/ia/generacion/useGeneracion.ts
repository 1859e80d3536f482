import { useEffect, useEffectEvent, useReducer, useRef, useState } from 'react'
import type { ApiSitioIA, CuotaIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA } from '@/builder/ia/borrador/BorradorIA.ts'
import {
  esReanudable,
  estadoInicialGeneracion,
  reductorGeneracion,
} from '@/builder/ia/generacion/EstadoGeneracion.ts'
import { etapasConError, etapasPorPedir, type PedidoEtapa } from '@/builder/ia/generacion/etapasPorPedir.ts'
import { ErrorSitioIA } from '@/builder/ia/llamarSitioIA.ts'
import { abrirCanal } from '@/core/cambios/abrirCanal.ts'
import { cambiosDeTabla } from '@/core/cambios/suscripciones.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { PACIENCIA_MS } from '@/core/conexion/limiteDeEspera.ts'

interface DatosDeGeneracion {
  readonly api: ApiSitioIA
  /** As the screens around this one know it. */
  readonly borrador: BorradorIA
  /** Before a run begins, whose result takes the place of the one before. */
  readonly onIniciar: () => Promise<void>
  readonly onListo: (borrador: BorradorIA) => void
}

const INTERVALO_SONDEO_MS = 3_000

/**
 * A run of the generator, seen from its screen: follows the draft's row, asks for the stages whose turn it is, and hands
 * the finished draft over once. The stages are dated by the backend's clock, and so is the time here.
 */
export function useGeneracion({ api, borrador, onIniciar, onListo }: DatosDeGeneracion) {
  const { id } = borrador
  const [run, enviar] = useReducer(reductorGeneracion, borrador, (inicial) =>
    estadoInicialGeneracion(inicial, ahoraServidor()),
  )
  const [ahora, setAhora] = useState(ahoraServidor)
  const [fila, setFila] = useState<BorradorIA | null>(null)
  /** Null when it cannot be read, undefined until then. */
  const [cuota, setCuota] = useState<CuotaIA | null>()
  const entregado = useRef(false)
  const enVuelo = useRef(new Set<string>())
  const abierto = useRef(true)
  const leyendo = useRef(Number.NEGATIVE_INFINITY)
  const { fase } = run

  function entregar(listo: BorradorIA): void {
    if (entregado.current) return
    entregado.current = true
    onListo(listo)
  }

  async function leerFila(): Promise<BorradorIA | null> {
    const leida = await api.leerBorrador(id).catch(() => null)
    if (!leida || !abierto.current) return null
    setFila(leida)
    enviar({ tipo: 'fila', estado: leida.estado, etapas: leida.etapas })
    return leida
  }

  const alAbrir = useEffectEvent(async () => {
    const leida = await leerFila()
    if (!leida) return
    const termino = leida.estado === 'listo' && leida.resultado && leida.updated_at > borrador.updated_at
    if (esReanudable(leida)) enviar({ tipo: 'retomar', etapas: leida.etapas, ahora: ahoraServidor() })
    else if (termino && borrador.estado !== 'listo') entregar(leida)
  })
  useEffect(() => {
    abierto.current = true
    void alAbrir()
    return () => {
      abierto.current = false
    }
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a run that ends has changed what is left
  useEffect(() => {
    void api.cuota().then(setCuota, () => setCuota(null))
  }, [api, fase])

  const alCambiar = useEffectEvent(async () => {
    // On a slow line one look would wait behind the other; on a dead one the first never ends.
    const empezo = performance.now()
    if (empezo - leyendo.current < PACIENCIA_MS) return
    leyendo.current = empezo
    await leerFila()
    if (leyendo.current === empezo) leyendo.current = Number.NEGATIVE_INFINITY
  })
  useEffect(() => {
    if (fase !== 'corriendo') return
    void alCambiar()
    const sondeo = setInterval(() => void alCambiar(), INTERVALO_SONDEO_MS)
    const suscripcion = cambiosDeTabla('sitio_ia_borradores', `id=eq.${id}`)
    const cerrar = abrirCanal(`sitio-ia-${id}`, [{ suscripcion, alCambiar: () => void alCambiar() }])
    return () => {
      clearInterval(sondeo)
      cerrar()
    }
  }, [fase, id])

  const enMarcha = fase === 'iniciando' || fase === 'corriendo'
  useEffect(() => {
    if (!enMarcha) return
    setAhora(ahoraServidor())
    const reloj = setInterval(() => setAhora(ahoraServidor()), 1_000)
    return () => clearInterval(reloj)
  }, [enMarcha])

  async function pedirEtapa({ clave, etapa, parte }: PedidoEtapa): Promise<void> {
    // Some take longer than the wait after which they would be asked for again.
    if (enVuelo.current.has(clave)) return
    enVuelo.current.add(clave)
    enviar({ tipo: 'pedir', clave, ahora: ahoraServidor() })
    try {
      await api.etapa(id, etapa, parte)
      await leerFila()
    } catch (causa) {
      if (causa instanceof ErrorSitioIA && causa.definitivo)
        enviar({ tipo: 'rechazo', clave, mensaje: causa.message })
    } finally {
      enVuelo.current.delete(clave)
    }
  }

  const pedirLasQueTocan = useEffectEvent(() => {
    for (const pedido of etapasPorPedir(run, ahora)) void pedirEtapa(pedido)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: looked at anew with every change and every second
  useEffect(() => pedirLasQueTocan(), [run, ahora])

  const alTerminar = useEffectEvent(() => {
    if (fase === 'listo' && fila?.resultado) entregar(fila)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row that ended the run comes with its phase
  useEffect(() => alTerminar(), [fase, fila])

  async function iniciar(): Promise<void> {
    entregado.current = false
    enviar({ tipo: 'iniciar', ahora: ahoraServidor() })
    try {
      await onIniciar()
      enviar({ tipo: 'iniciado', etapas: await api.iniciar(id) })
    } catch (causa) {
      const leida = await leerFila()
      const yaCorre = causa instanceof ErrorSitioIA && causa.status === 409
      if (yaCorre && leida && esReanudable(leida))
        enviar({ tipo: 'retomar', etapas: leida.etapas, ahora: ahoraServidor() })
      else {
        const mensaje = (causa instanceof Error && causa.message) || 'No se pudo iniciar la generación.'
        enviar({ tipo: 'fallo_inicio', mensaje })
      }
    }
  }

  function reintentar(): void {
    const falladas = etapasConError(run, ahoraServidor())
    enviar({ tipo: 'reintentar', claves: falladas.map(({ clave }) => clave) })
    for (const pedido of falladas) void pedirEtapa(pedido)
  }

  return {
    run,
    ahora,
    cuota,
    iniciar,
    reintentar,
    pausar: () => enviar({ tipo: 'pausar' }),
    reanudar: () => enviar({ tipo: 'reanudar' }),
  }
}
