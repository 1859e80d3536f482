import {
  Armchair,
  CalendarX,
  ChartColumn,
  ChefHat,
  CircleOff,
  type LucideIcon,
  Receipt,
  Wallet,
} from 'lucide-react'
import { Link } from 'react-router'
import { Apartado } from '@/reports/panel/Apartado.tsx'
import { Button } from '@/ui/Button.tsx'

interface Accion {
  readonly etiqueta: string
  readonly a: string
  readonly icono: LucideIcon
  /** Wider screens have it in the navigation beside. */
  readonly soloTelefono?: boolean
}

const ACCIONES: readonly Accion[] = [
  { etiqueta: 'Mesas', a: '/pos/mesas', icono: Armchair, soloTelefono: true },
  { etiqueta: 'Caja', a: '/pos/caja', icono: Wallet, soloTelefono: true },
  { etiqueta: 'Cocina', a: '/pos/cocina', icono: ChefHat, soloTelefono: true },
  { etiqueta: 'Registrar gasto', a: '/pos/contabilidad?tab=expenses', icono: Receipt },
  { etiqueta: 'Apagar platillo', a: '/pos/menu-admin?tab=products', icono: CircleOff },
  { etiqueta: 'Cerrar un día', a: '/pos/configuracion?tab=horario', icono: CalendarX },
  { etiqueta: 'Ver reportes', a: '/pos/reportes', icono: ChartColumn },
]

export function AccionesRapidas() {
  return (
    <Apartado titulo="Acciones rápidas">
      <div className="grid grid-cols-2 gap-2 md:flex md:flex-wrap">
        {ACCIONES.map(({ etiqueta, a, icono: Icono, soloTelefono }) => (
          <Button
            key={etiqueta}
            asChild
            variant="outline"
            className={soloTelefono ? 'justify-start md:hidden' : 'justify-start'}
          >
            <Link to={a}>
              <Icono aria-hidden />
              {etiqueta}
            </Link>
          </Button>
        ))}
      </div>
    </Apartado>
  )
}
