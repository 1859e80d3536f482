import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { useAlDia } from '@/core/conexion/useAlDia.ts'
import { useAlVolverLaRed } from '@/core/conexion/useAlVolverLaRed.ts'
import { esperaReintento } from '@/pos/cola/esperas.ts'
import {
  type Avance,
  conRecuperados,
  type EstadoPorEnviar,
  encolarEstado,
} from '@/service/reparto/EstadoPorEnviar.ts'
import { enviarEstado } from '@/service/reparto/enviarEstado.ts'
import {
  guardarPendientesRepartidor,
  leerPendientesEnDisco,
  leerPendientesRepartidor,
} from '@/service/reparto/pendientesRepartidor.ts'
import { avisar } from '@/ui/avisos.tsx'

type Cola = readonly EstadoPorEnviar[]

const ESPERA_MINIMA_MS = 500

/** How long until its turn. Where that is longer than any wait, the clock was set back. */
function esperaDe({ intentos, siguienteIntento }: EstadoPorEnviar, ahora: number): number {
  const falta = siguienteIntento - ahora
  return falta > esperaReintento(intentos) ? 0 : falta
}

const MENSAJES_DESCARTE = {
  ya_no_es_tuya: 'ya no está asignada a ti',
  cancelada: 'la entrega fue cancelada',
  rechazado: 'el sistema no lo permitió; avisa a la Caja',
} as const

/**
 * The presses of this driver that the backend has not heard of: they are sent until it has. `onChange` is called whenever it took
 * one, which it gets, or refused one.
 */
export function useColaEntregas(userId: string | undefined, onChange: (recibidos: Cola) => unknown) {
  const [pendientes, setPendientes] = useState<Cola>(() => (userId ? leerPendientesRepartidor(userId) : []))
  const enviando = useRef(false)

  /** Another tab may write too: what is stored is read anew before each change. */
  function cambiar(cambio: (cola: Cola) => Cola): void {
    if (!userId) return
    const cola = cambio(leerPendientesRepartidor(userId))
    guardarPendientesRepartidor(userId, cola)
    setPendientes(cola)
  }

  /** Sends those whose turn it is, or all when `forzado`. */
  async function enviar(forzado = true): Promise<void> {
    if (!userId || enviando.current) return
    enviando.current = true
    const empezo = ahoraServidor()
    for (const estado of leerPendientesRepartidor(userId)) {
      if (!forzado && esperaDe(estado, empezo) > 0) continue
      const { id, status, etiqueta } = estado
      const resultado = await enviarEstado(estado)
      // A newer press for the same delivery stays, whatever became of this one.
      const esEste = (otro: EstadoPorEnviar) => otro.id === id && otro.status === status
      if (resultado === 'reintentar') {
        cambiar((cola) =>
          cola.map((otro) => {
            if (!esEste(otro)) return otro
            const intentos = otro.intentos + 1
            return { ...otro, intentos, siguienteIntento: ahoraServidor() + esperaReintento(intentos) }
          }),
        )
        continue
      }
      onChange(resultado === 'listo' ? [estado] : [])
      cambiar((cola) => cola.filter((otro) => !esEste(otro)))
      if (resultado === 'listo') continue
      avisar.error(`No se guardó${etiqueta ? ` (${etiqueta})` : ''}: ${MENSAJES_DESCARTE[resultado]}.`, {
        sobre: id,
        // The message stays until it is closed: it may come when there is signal again, with the phone in a pocket.
        duracionMs: Number.POSITIVE_INFINITY,
      })
    }
    enviando.current = false
    // Also where nobody's turn had come: the next one is waited for from here on.
    cambiar((cola) => cola)
  }

  const alAbrir = useEffectEvent(async (deQuien: string) => {
    // What a browser that was killed has lost of its `localStorage`.
    const enDisco = await leerPendientesEnDisco(deQuien)
    cambiar((cola) => conRecuperados(cola, enDisco))
    await enviar()
  })
  useEffect(() => {
    if (userId) void alAbrir(userId)
  }, [userId])
  useAlVolverLaRed(() => enviar())
  useAlDia(() => enviar(), { entreMs: 0 })
  const alTocarles = useEffectEvent(() => enviar(false))
  useEffect(() => {
    if (pendientes.length === 0) return
    const ahora = ahoraServidor()
    const espera = Math.min(...pendientes.map((estado) => esperaDe(estado, ahora)))
    const reloj = setTimeout(() => alTocarles(), Math.max(ESPERA_MINIMA_MS, espera))
    return () => clearTimeout(reloj)
  }, [pendientes])

  return {
    pendientes,
    encolar(avance: Avance): void {
      cambiar((cola) => encolarEstado(cola, avance, ahoraServidor()))
      void enviar()
    },
  }
}
