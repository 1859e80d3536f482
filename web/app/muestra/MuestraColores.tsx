/*
 * Shows the theme's colour pairs as labelled tiles, then a few lines of sample text in the display
 * and body styles. There is no state: the tiles follow the theme through their classes.
 */
import { Apartado } from '@/app/muestra/Apartado.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * Each entry pairs a background with the text colour meant to be read on it. The class names are
 * written out whole because Tailwind finds them by scanning the source; names pieced together at
 * run time would get no styles. The label is also the React key.
 */
const COLORES = {
  Fondo: 'bg-background text-foreground',
  Tarjeta: 'bg-card text-card-foreground',
  Apagado: 'bg-muted text-muted-foreground',
  Secundario: 'bg-secondary text-secondary-foreground',
  Acento: 'bg-accent text-accent-foreground',
  Marca: 'bg-primary text-primary-foreground',
  Pizarra: 'bg-slate text-slate-foreground',
  Éxito: 'bg-success text-success-foreground',
  Alerta: 'bg-warning text-warning-foreground',
  Peligro: 'bg-destructive text-destructive-foreground',
  Navegación: 'bg-sidebar text-sidebar-foreground',
  Énfasis: 'bg-card text-enfasis',
}

export function MuestraColores() {
  return (
    <Apartado titulo="Colores y letra">
      <ul className="grid grid-cols-2 gap-2 sm:grid-cols-4 lg:grid-cols-6">
        {Object.entries(COLORES).map(([nombre, clases]) => (
          <li key={nombre} className={unirClases('rounded-lg border px-3 py-4 text-sm font-medium', clases)}>
            {nombre}
          </li>
        ))}
      </ul>
      <div className="grid gap-1">
        <p className="font-display text-3xl font-semibold">$1,284.50</p>
        <p className="font-display text-xl font-semibold">Arrachera al carbón</p>
        <p>Con guacamole, frijoles de la olla y tortillas hechas a mano.</p>
        <p className="text-sm text-muted-foreground">Mesa 12 · hace 4 minutos</p>
      </div>
    </Apartado>
  )
}
