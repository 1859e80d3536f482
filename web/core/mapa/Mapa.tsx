import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { cargarMapas } from '@/core/mapa/cargarMapas.ts'
import type { ContenidoDeMapa, VistaDeMapa } from '@/core/mapa/datosDeMapa.ts'
import type { MapaDibujado } from '@/core/mapa/MapaDibujado.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface MapaProps extends ContenidoDeMapa {
  /** Where the map opens. It moves whenever this names other points. */
  readonly vista: VistaDeMapa
  /** Whether there is a map: while its code does not load there is none, and the place stays empty. */
  readonly onEstado?: (estado: 'listo' | 'fallo') => void
  readonly 'aria-label': string
  readonly className?: string
}

/**
 * A map with pins, an area and a line. Without network, or without pictures of streets, its ground is plain, and all that lies
 * on it works.
 */
export function Mapa({ vista, onEstado, className, 'aria-label': nombre, ...contenido }: MapaProps) {
  const marco = useRef<HTMLDivElement>(null)
  const [mapa, setMapa] = useState<MapaDibujado | null>(null)
  const [cargando, setCargando] = useState(true)
  const alTerminar = useEffectEvent((estado: 'listo' | 'fallo') => {
    setCargando(false)
    onEstado?.(estado)
  })
  useEffect(() => {
    let abierto: MapaDibujado | null = null
    let sigue = true
    cargarMapas().then(
      ({ abrir }) => {
        if (!sigue || !marco.current) return
        abierto = abrir(marco.current)
        setMapa(abierto)
        alTerminar('listo')
      },
      () => sigue && alTerminar('fallo'),
    )
    return () => {
      sigue = false
      abierto?.cerrar()
      setMapa(null)
    }
  }, [])

  const clave = JSON.stringify(vista)
  useEffect(() => mapa?.mostrar(JSON.parse(clave)), [mapa, clave])
  useEffect(() => mapa?.pintar(contenido))

  return (
    <section
      aria-label={nombre}
      className={unirClases('relative h-80 overflow-hidden rounded-xl border bg-muted', className)}
    >
      {/* The map's ground is light in every theme. */}
      <div ref={marco} className="sobre-claro size-full" />
      {cargando && (
        <p role="status" className="absolute inset-0 grid place-items-center text-sm text-muted-foreground">
          Cargando mapa…
        </p>
      )}
    </section>
  )
}
