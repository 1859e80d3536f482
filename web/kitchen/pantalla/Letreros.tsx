import { BellRing, VolumeX, WifiOff } from 'lucide-react'
import type { ReactNode } from 'react'
import type { EstadoAlarma } from '@/kitchen/pantalla/Alarma.ts'
import { horaCorta } from '@/kitchen/pantalla/horaCorta.ts'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * A kitchen that does not know that the line is dead waits for orders which never come. The sign has a row of its own and
 * covers nothing. It stands below the rounds, above the expeditor's buttons: over them it would move all as the line comes and
 * goes, and the finger on its way to a dish would cross off another one.
 */
export function LetreroSinConexion({ actualizadaEn }: { readonly actualizadaEn: number | null }) {
  return (
    <p
      role="status"
      data-avisa-sin-red
      className="order-1 flex items-center justify-center gap-3 bg-red-700 px-4 py-2 text-center text-lg/snug font-bold text-white"
    >
      <WifiOff aria-hidden className="size-5 shrink-0" />
      <span>
        Sin conexión, reintentando…
        {actualizadaEn !== null && ` (última actualización ${horaCorta(actualizadaEn)})`}
      </span>
    </p>
  )
}

/** Lies over the header and takes the touches that it asks for. */
export function LetreroAlarma({ alarma }: { readonly alarma: EstadoAlarma }) {
  switch (alarma) {
    case 'callada':
      return null
    case 'sinPermiso':
      return <Letrero icono={<VolumeX />}>Toca la pantalla para activar el sonido</Letrero>
    case 'suena':
      return (
        <Letrero icono={<BellRing />} className="animate-pulse">
          Comanda nueva o cambio — toca la pantalla para silenciar
        </Letrero>
      )
  }
}

interface LetreroProps {
  readonly icono: ReactNode
  readonly className?: string
  readonly children: ReactNode
}

function Letrero({ icono, className, children }: LetreroProps) {
  return (
    <div className="pointer-events-none absolute inset-x-1 top-1 z-40 flex justify-center">
      {/* A pulsing sign fades: the black behind it keeps the header from showing through. */}
      <div role="status" className="rounded-xl bg-black shadow-xl">
        <p
          // Gone at the press, it would leave the click to the button behind it.
          onPointerDown={(toque) => toque.stopPropagation()}
          className={unirClases(
            `pointer-events-auto flex min-h-13 items-center gap-3 rounded-xl bg-yellow-400 px-4 py-1 text-center text-lg/tight
             font-bold text-black [&_svg]:size-6 [&_svg]:shrink-0`,
            className,
          )}
        >
          {icono}
          <span>{children}</span>
        </p>
      </div>
    </div>
  )
}
