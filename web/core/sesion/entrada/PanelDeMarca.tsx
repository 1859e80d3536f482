import { BarChart3, ChefHat, Globe, Store } from 'lucide-react'
import { Link } from 'react-router'
import { LineaDerechos } from '@/core/empresa/LineaDerechos.tsx'
import { LogoRestaurante } from '@/core/empresa/LogoRestaurante.tsx'
import { useTenant } from '@/core/empresa/useTenant.ts'
import type { ColoresDeMesa } from '@/core/sesion/entrada/coloresDeMesa.ts'
import { Mesa } from '@/core/sesion/entrada/Mesa.tsx'

const AREAS = [
  { icono: Store, texto: 'Punto de venta' },
  { icono: ChefHat, texto: 'Cocina en vivo' },
  { icono: Globe, texto: 'Pedidos en línea' },
  { icono: BarChart3, texto: 'Reportes' },
]

/** Beside the form on wide screens: the restaurant's table, laid in its colours. */
export function PanelDeMarca({ colores }: { colores: ColoresDeMesa }) {
  const { company } = useTenant()
  const logo = (
    <LogoRestaurante onDark className="h-9 w-auto object-left" textClassName="text-base xl:text-xl" />
  )
  return (
    <aside className="relative isolate hidden flex-col justify-between gap-8 overflow-hidden p-10 text-white lg:flex xl:p-14">
      <Mesa
        colores={colores}
        className="absolute top-0 right-0 -z-10 h-[min(54%,38rem)] w-full overflow-visible"
      />
      {/* As wide as the table is bare beside the plate. */}
      <div className="max-w-[30%]">
        {company ? (
          logo
        ) : (
          <Link to="/" aria-label="Ir al sitio de Tavrix" className="inline-block">
            {logo}
          </Link>
        )}
      </div>
      <div className="grid gap-5">
        <p className="max-w-[17ch] font-display text-4xl leading-[1.12] font-semibold tracking-tight xl:text-[2.75rem]">
          El control de tu <span style={{ color: colores.realce }}>restaurante</span>,{' '}
          <span className="whitespace-nowrap">en un solo lugar.</span>
        </p>
        <p className="max-w-md leading-relaxed text-white/80">
          Caja, cocina, pedidos en línea, inventario y reportes, para que tu equipo trabaje rápido y sin
          fricción.
        </p>
        <ul className="flex flex-wrap gap-x-6 gap-y-2 text-sm font-medium">
          {AREAS.map(({ icono: Icono, texto }) => (
            <li key={texto} className="flex items-center gap-2">
              <Icono className="size-4" style={{ color: colores.realce }} aria-hidden />
              {texto}
            </li>
          ))}
        </ul>
        <LineaDerechos enOscuro className="mt-4 text-white/75" />
      </div>
    </aside>
  )
}
