/*
 * Lets somebody search the menu, filter it by category and tick dishes, and hands the new choice
 * to the parent. The choice itself lives in the parent and comes back as elegidos; the search text
 * and the category are held here and are lost when the panel closes. Both filters decide just what
 * is listed, so a chosen dish stays chosen while it is hidden. The chips at the bottom show the
 * choice whatever the filters say.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { alternar, alternarTodos } from '@/reports/productos/elegidos.ts'
import type { Carta } from '@/reports/productos/leerCarta.ts'
import { Button } from '@/ui/Button.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { Fichas } from '@/ui/Fichas.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { Seccion } from '@/ui/Seccion.tsx'
import { useHastaLaVista } from '@/ui/useHastaLaVista.tsx'

/**
 * At most this many chips are drawn; the rest become a number. With 13 chosen there are 10 chips
 * and "+3 más".
 */
const FICHAS = 10
/**
 * The choice that switches the category filter off.
 */
const TODAS = ''

interface SelectorProductosProps {
  readonly carta: Carta
  /**
   * Ids of dishes, in the order they were chosen.
   */
  readonly elegidos: readonly string[]
  /**
   * Receives the whole new list, not the one dish that changed.
   */
  readonly onCambio: (elegidos: readonly string[]) => void
}

/** Narrows the report to some dishes. */
export function SelectorProductos({ carta, elegidos, onCambio }: SelectorProductosProps) {
  const [busqueda, setBusqueda] = useState('')
  const [categoria, setCategoria] = useState(TODAS)
  const { platillos, categorias } = carta
  // Categories are compared by name, so two that share a name act as one here.
  const deCategoria = platillos.filter((uno) => categoria === TODAS || uno.categoria === categoria)
  // The search runs within the category, and upper or lower case makes no difference.
  const encontrados = deCategoria.filter(({ name }) => name.toLowerCase().includes(busqueda.toLowerCase()))
  const { visibles, fin } = useHastaLaVista(encontrados, `${categoria} ${busqueda}`, 'li')
  const marcados = new Set(elegidos)
  // Built from the whole menu and not from the dishes found, because the chips need names for
  // dishes that the filters hide.
  const nombres = new Map(platillos.map(({ id, name }) => [id, name]))
  // The button for a whole category works on deCategoria, so a search does not limit it: with 8
  // dishes in the category and 2 found, it still adds those missing of the 8. Once all 8 are
  // chosen, it takes them out.
  return (
    <Seccion
      titulo="Seleccionar Productos"
      accion={
        elegidos.length > 0 && (
          <Button variant="link" onClick={() => onCambio([])}>
            Limpiar selección
          </Button>
        )
      }
    >
      <EntradaBusqueda
        aria-label="Buscar producto"
        placeholder="Buscar producto..."
        valor={busqueda}
        onCambio={setBusqueda}
      />
      <Fichas
        etiqueta="Categoría"
        valor={categoria}
        onCambio={setCategoria}
        opciones={[
          { valor: TODAS, etiqueta: 'Todas' },
          ...categorias.map((nombre) => ({ valor: nombre, etiqueta: nombre })),
        ]}
      />
      {categoria !== TODAS && (
        <Button
          variant="outline"
          className="justify-self-start"
          onClick={() =>
            onCambio(
              alternarTodos(
                elegidos,
                deCategoria.map(({ id }) => id),
              ),
            )
          }
        >
          Seleccionar todos de {categoria}
        </Button>
      )}
      {encontrados.length === 0 ? (
        <p className="py-6 text-center text-sm text-muted-foreground">No se encontraron productos</p>
      ) : (
        <ul ref={mostrarQueSigue} className="grid max-h-72 gap-1 overflow-y-auto sm:grid-cols-2">
          {visibles.map(({ id, name, categoria: suya }) => (
            <li key={id}>
              <Casilla
                valor={marcados.has(id)}
                onCambio={() => onCambio(alternar(elegidos, id))}
                className="rounded-lg px-3 hover:bg-accent has-[[data-state=checked]]:bg-accent"
              >
                {name}
                {suya && <span className="text-muted-foreground"> · {suya}</span>}
              </Casilla>
            </li>
          ))}
          {fin}
        </ul>
      )}
      {elegidos.length > 0 && (
        <ul className="flex flex-wrap gap-2">
          {elegidos.slice(0, FICHAS).map((id) => (
            <li key={id}>
              <Button
                variant="secondary"
                size="sm"
                className="rounded-full pointer-coarse:h-11"
                aria-label={`Quitar ${nombres.get(id)}`}
                onClick={() => onCambio(alternar(elegidos, id))}
              >
                {nombres.get(id)}
                <X aria-hidden />
              </Button>
            </li>
          ))}
          {elegidos.length > FICHAS && (
            <li className="self-center px-2 text-sm text-muted-foreground">
              +{elegidos.length - FICHAS} más
            </li>
          )}
        </ul>
      )}
    </Seccion>
  )
}
