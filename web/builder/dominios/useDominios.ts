import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { ListaDominios, RetoDominio } from '@/builder/dominios/DominioSitio.ts'
import { porConectar } from '@/builder/dominios/estadoDominio.ts'
import {
  type ErrorDominio,
  llamarDominioPropio,
  type PeticionDominio,
} from '@/builder/dominios/llamarDominioPropio.ts'
import { avisar } from '@/ui/avisos.tsx'

const CADA_MS = 15_000

/** Runs an action, told by its key while it lasts, and answers whether it succeeded. */
export type CorrerAccion = (peticion: PeticionDominio, clave: string, exito?: string) => Promise<boolean>

/** The restaurant's domains, looked at again by themselves until they are connected. */
export function useDominios() {
  const [lista, setLista] = useState<ListaDominios | null>(null)
  const [cargando, setCargando] = useState(true)
  const [ocupado, setOcupado] = useState<string | null>(null)
  const [reto, mostrarReto] = useState<RetoDominio | null>(null)
  /** The same at once: an action that begins in the same moment in which it is cleared must not find it. */
  const retoDeAhora = useRef<RetoDominio | null>(null)
  const abierta = useRef(false)
  /** Counts what the person did: a look that began before knows nothing of it, and would bring back a domain just gone. */
  const actos = useRef(0)

  const fijarReto = (nuevo: RetoDominio | null) => {
    retoDeAhora.current = nuevo
    mostrarReto(nuevo)
  }

  const cargar = useCallback(async () => {
    setCargando(true)
    try {
      const leida = await llamarDominioPropio({ accion: 'listar' })
      if (abierta.current) setLista(leida)
    } catch (fallo) {
      if (abierta.current) avisar.error((fallo as Error).message)
    }
    if (abierta.current) setCargando(false)
  }, [])
  useEffect(() => {
    abierta.current = true
    void cargar()
    return () => {
      abierta.current = false
    }
  }, [cargar])

  const correr: CorrerAccion = async (peticion, clave, exito) => {
    setOcupado(clave)
    actos.current++
    try {
      const nueva = await llamarDominioPropio(peticion)
      actos.current++
      if (!abierta.current) return true
      setLista(nueva)
      if (nueva.convertido) {
        const { de, a } = nueva.convertido
        avisar.exito(`Conectamos ${a}`, {
          descripcion: `Así funciona con casi cualquier proveedor. Al final te decimos cómo hacer que ${de} también llegue.`,
          duracionMs: 8_000,
        })
      } else if (exito) avisar.exito(exito)
      return true
    } catch (causa) {
      const fallo = causa as ErrorDominio
      if (!abierta.current) return false
      const otraVez = fallo.reto && fallo.reto.host === retoDeAhora.current?.host
      avisar.error(
        otraVez
          ? 'Aún no vemos tu registro TXT. Puede tardar unos minutos; vuelve a intentarlo.'
          : fallo.message,
      )
      if (fallo.reto) fijarReto(fallo.reto)
      return false
    } finally {
      if (abierta.current) setOcupado(null)
    }
  }

  const revisar = useEffectEvent(async (host: string) => {
    const antes = actos.current
    // The next round tries again.
    const leida = await llamarDominioPropio({ accion: 'revisar', host }).catch(() => null)
    if (leida && abierta.current && actos.current === antes) setLista(leida)
  })
  const incompletos = lista?.configurado ? porConectar(lista.dominios).join(' ') : ''
  useEffect(() => {
    if (!incompletos) return
    const reloj = setInterval(() => {
      for (const host of incompletos.split(' ')) void revisar(host)
    }, CADA_MS)
    return () => clearInterval(reloj)
  }, [incompletos])

  return { lista, cargando, cargar, ocupado, correr, reto, olvidarReto: () => fijarReto(null) }
}
