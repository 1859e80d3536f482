import { Clock, MapPin, Phone } from 'lucide-react'
import { enlaceDeLlamada } from '@/core/texto/telefono.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

/** Where the branch is, when it opens and its telephone, as far as they are known. */
export function DatosSucursal({ sucursal }: { readonly sucursal: SucursalPublica }) {
  const { direccion, horario, telefono } = sucursal
  return (
    <ul className="sitio-texto grid gap-3 [&_svg]:mt-1 [&_svg]:size-4.5 [&_svg]:shrink-0 [&_svg]:text-enfasis [&>li]:flex [&>li]:gap-3">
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
