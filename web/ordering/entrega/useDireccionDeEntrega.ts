import { useRef, useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import type { Borrador, CambiarBorrador } from '@/ordering/checkout/useBorrador.ts'
import { ubicarDireccion } from '@/ordering/entrega/ubicarDireccion.ts'
import type { Lugar } from '@/ordering/entrega/useLugares.ts'
import type { DireccionGuardada } from '@/site/cliente/Cliente.ts'
import { useTarea } from '@/ui/useTarea.ts'

const LARGO_MINIMO = 5

export interface LugarDeEntrega extends Punto {
  /** Good enough for the zones, and not to lead a driver to the door: he goes by the address. */
  readonly aproximado?: boolean
}

interface DireccionDeEntrega {
  /** The saved address that the order goes to; null for one that is typed. */
  readonly guardada: DireccionGuardada | null
  readonly texto: string
  readonly referencias: string
  /** Where it lies, as far as that is known. */
  readonly punto: LugarDeEntrega | null
  /** The customer has shown the place himself. */
  readonly marcada: boolean
  readonly ubicando: boolean
  /** This very address was not found. */
  readonly fallida: boolean
  /** Why it could not even be looked up: nothing is wrong with the address then. */
  readonly problema: string | null
  /** The place that was picked from those offered, as long as the address begins with it. */
  readonly elegido: Lugar | null
  readonly elegir: (lugar: Lugar) => void
  /** Looks the address up where that is not done yet, and gives its place. */
  readonly ubicar: () => Promise<LugarDeEntrega | null>
  readonly marcar: (lugar: LugarDeEntrega) => void
}

/** Where a delivery goes. What was found on the map counts only for the text that it was found for. */
export function useDireccionDeEntrega(
  { tipo, direccion, referencias, direccionGuardada, marca }: Borrador,
  guardadas: readonly DireccionGuardada[],
  cambiar: CambiarBorrador,
): DireccionDeEntrega {
  const [halladas, setHalladas] = useState<ReadonlyMap<string, LugarDeEntrega>>(new Map())
  const [fallida, setFallida] = useState<{ readonly texto: string; readonly problema: string | null } | null>(
    null,
  )
  const [ultimo, setUltimo] = useState<Lugar | null>(null)
  const enCurso = useRef<{ readonly texto: string; readonly punto: Promise<LugarDeEntrega | null> } | null>(
    null,
  )

  const guardada = direccionElegida(guardadas, direccionGuardada, direccion)
  const texto = (guardada?.address ?? direccion).trim()
  // An inner number behind it is at the same place.
  const elegido = !guardada && ultimo && texto.startsWith(ultimo.address) ? ultimo : null
  const marcado = marca?.texto === texto ? marca.lugar : null
  const punto =
    tipo === 'delivery'
      ? (puntoDe(guardada) ?? puntoDe(elegido) ?? marcado ?? halladas.get(texto) ?? null)
      : null

  // Written anew, even the same address may be tried again.
  if (fallida && fallida.texto !== texto) setFallida(null)

  const [ubicando, buscar] = useTarea(async (): Promise<LugarDeEntrega | null> => {
    try {
      const hallado = await ubicarDireccion(texto)
      if (hallado) setHalladas((antes) => new Map(antes).set(texto, hallado))
      setFallida(hallado ? null : { texto, problema: null })
      return hallado
    } catch (causa) {
      setFallida({ texto, problema: mensajeDeError(causa, 'No pudimos buscar tu dirección.') })
      return null
    }
  })

  return {
    guardada,
    texto,
    referencias: (guardada
      ? [guardada.cross_streets, guardada.notes].filter(Boolean).join(', ')
      : referencias
    ).trim(),
    punto,
    marcada: punto !== null && punto === marcado,
    elegido,
    elegir: setUltimo,
    ubicando,
    fallida: fallida?.texto === texto,
    problema: fallida?.texto === texto ? fallida.problema : null,
    marcar(lugar) {
      cambiar({ marca: { texto, lugar } })
      setFallida(null)
    },
    async ubicar() {
      if (tipo !== 'delivery' || punto || texto.length < LARGO_MINIMO) return punto
      // Leaving the field begins a search, and the button that was pressed asks for the same one.
      if (enCurso.current?.texto !== texto) {
        const esta = { texto, punto: buscar() }
        enCurso.current = esta
        void esta.punto.finally(() => {
          if (enCurso.current === esta) enCurso.current = null
        })
      }
      return enCurso.current.punto
    },
  }
}

/**
 * Until the customer chooses, the order goes to his usual address. What he has begun to type stays in its place, however late
 * the saved ones arrive.
 */
function direccionElegida(
  guardadas: readonly DireccionGuardada[],
  elegida: string | null,
  escrita: string,
): DireccionGuardada | null {
  if (elegida === '' || (elegida === null && escrita.trim())) return null
  return (
    guardadas.find(({ id }) => id === elegida) ??
    guardadas.find(({ is_default }) => is_default) ??
    guardadas[0] ??
    null
  )
}

function puntoDe(direccion: Pick<DireccionGuardada, 'latitude' | 'longitude'> | null): Punto | null {
  if (!direccion || direccion.latitude === null || direccion.longitude === null) return null
  return { lat: Number(direccion.latitude), lng: Number(direccion.longitude) }
}
