import { Clock, MapPin, Phone } from 'lucide-react'
import { enlaceDeLlamada } from '@/core/texto/telefono.ts'

export interface DatosDeLugar {
  readonly direccion: string
  readonly horario?: string
  /** As it is to be read: a branch's own page may say more than the number, "55 0187 4410 ext. 3". */
  readonly telefono?: string | undefined
}

interface DatosSucursalProps {
  readonly sucursal: DatosDeLugar
  readonly className?: string
}

/** Where the branch is, when it opens and its telephone, as far as they are known. */
export function DatosSucursal({
  sucursal: { direccion, horario, telefono },
  className = 'gap-3 [&_svg]:text-enfasis',
}: DatosSucursalProps) {
  return (
    <ul
      className={`sitio-texto grid [&_svg]:mt-1 [&_svg]:size-4.5 [&_svg]:shrink-0 [&>li]:flex [&>li]:gap-3 ${className}`}
    >
      {direccion && (
        <li>
          <MapPin aria-hidden />
          {direccion}
        </li>
      )}
      {horario && (
        <li>
          <Clock aria-hidden />
          {horario}
        </li>
      )}
      {telefono && (
        <li>
          <Phone aria-hidden />
          <a href={enlaceDeLlamada(telefono)} className="tabular-nums">
            {telefono}
          </a>
        </li>
      )}
    </ul>
  )
}
