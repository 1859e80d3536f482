/*
 * Draws a sideways scrolling row of buttons, promotions first and then one for each section, and
 * keeps the marked one in view. The parent owns the choice: a press only reports an id, and the
 * activa that comes back sets aria-pressed, by which the scrolling step finds its button.
 */
import { Flame, Tag } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { iconoDeCategoria } from '@/menu/categorias/iconosCategoria.ts'
import { RequiereInternet } from '@/pos/caja/RequiereInternet.tsx'
import { useArrastre } from '@/pos/catalogo/useArrastre.ts'
import { MAS_PEDIDOS, type SeccionMenu } from '@/service/comanda/seccionesDelMenu.ts'
import { Button } from '@/ui/Button.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unaParada } from '@/ui/unaParada.ts'

interface BarraSeccionesProps {
  readonly secciones: readonly SeccionMenu[]
  /** The section that is marked; null while the menu is searched. */
  readonly activa: string | null
  readonly sinInternet: boolean
  readonly onElegir: (id: string) => void
  readonly onPromociones: () => void
}

/** The way to every section of the menu with one press. */
export function BarraSecciones({
  secciones,
  activa,
  sinInternet,
  onElegir,
  onPromociones,
}: BarraSeccionesProps) {
  const barra = useRef<HTMLDivElement>(null)
  const arrastre = useArrastre()

  // The arrow returns the helper's result, so a function returned there would serve React as the
  // cleanup.
  useEffect(() => mostrarQueSigue(barra.current), [])
  useEffect(() => unaParada(barra.current), [])

  useEffect(() => {
    if (!activa) return
    // Scrolled once the bar has been drawn: measured before, everything would be laid out twice.
    const turno = setTimeout(() => barra.current && mostrarElegida(barra.current))
    // A second choice before the timer fires cancels the first scroll, so the bar does not set off
    // towards a section already left.
    return () => clearTimeout(turno)
  }, [activa])

  return (
    <div
      ref={barra}
      className="relative flex shrink-0 gap-2 overflow-x-auto px-3 py-2 [scrollbar-width:none]"
      {...arrastre}
    >
      <RequiereInternet activo={sinInternet}>
        <Button variant="slate" disabled={sinInternet} onClick={onPromociones}>
          <Tag aria-hidden />
          Promociones
        </Button>
      </RequiereInternet>
      {secciones.map(({ id, name, icon }) => {
        // This one section is told by its id and gets the flame, whatever its own icon field says.
        const Icono = id === MAS_PEDIDOS.id ? Flame : iconoDeCategoria(icon)
        return (
          <Button
            key={id}
            variant={id === activa ? 'default' : 'outline'}
            aria-pressed={id === activa}
            onClick={() => onElegir(id)}
          >
            <Icono aria-hidden />
            {name}
          </Button>
        )
      })}
    </div>
  )
}

/** How far the edge of the bar fades. */
const ORILLA_PX = 40

/**
 * Leaves the bar still if the button is clear of both edges by 40 px, and otherwise centres it.
 * With scrollLeft 0, a bar 360 wide and a button 100 wide at 300, 400 exceeds 320, so it scrolls
 * to 300 - 130 = 170. The bar must stay positioned (relative), because offsetLeft counts from the
 * nearest positioned ancestor.
 */
function mostrarElegida(barra: HTMLElement): void {
  const elegida = barra.querySelector<HTMLElement>('[aria-pressed="true"]')
  if (!elegida) return
  const { scrollLeft, clientWidth } = barra
  const { offsetLeft, offsetWidth } = elegida
  if (
    offsetLeft < scrollLeft + ORILLA_PX ||
    offsetLeft + offsetWidth > scrollLeft + clientWidth - ORILLA_PX
  ) {
    barra.scrollTo({ left: offsetLeft - (clientWidth - offsetWidth) / 2, behavior: 'smooth' })
  }
}
