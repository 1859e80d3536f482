import { SearchX } from 'lucide-react'
import { type KeyboardEvent, useDeferredValue, useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { cuantos } from '@/core/texto/cuantos.ts'
import { MenuVacio } from '@/pos/catalogo/MenuVacio.tsx'
import type { ProductoCatalogo } from '@/pos/catalogo/ProductoCatalogo.ts'
import { BarraSecciones } from '@/service/comanda/BarraSecciones.tsx'
import { buscarEnMenu } from '@/service/comanda/buscarEnMenu.ts'
import { type ControlListaMenu, ListaMenu } from '@/service/comanda/ListaMenu.tsx'
import type { SeccionMenu } from '@/service/comanda/seccionesDelMenu.ts'
import type { MenuDeComanda } from '@/service/comanda/useMenuDeComanda.ts'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface MenuComandaProps {
  readonly menu: MenuDeComanda
  readonly piezas: ReadonlyMap<string, number>
  readonly sinInternet: boolean
  readonly onElegir: (producto: ProductoCatalogo) => void
  readonly onQuitar: (producto: ProductoCatalogo) => void
  readonly onNota: (producto: ProductoCatalogo) => void
  readonly onPromociones: () => void
}

/** The menu to order from: by section, or by what somebody types. */
export function MenuComanda({
  menu,
  piezas,
  sinInternet,
  onElegir,
  onQuitar,
  onNota,
  onPromociones,
}: MenuComandaProps) {
  const [busqueda, setBusqueda] = useState('')
  const [elegida, setElegida] = useState<string | null>(null)
  const lista = useRef<ControlListaMenu>(null)
  const { secciones, inicial, buscables, cargando } = menu
  // What was typed shows at once; the list follows when there is time for it.
  const escrito = useDeferredValue(busqueda)
  // An emptied search gives the menu back at once: whoever empties it is on the way to a section.
  const buscado = busqueda.trim() ? escrito : ''
  const resultados = useMemo(() => buscarEnMenu(buscables, buscado), [buscables, buscado])
  const activa = secciones.some(({ id }) => id === elegida) ? elegida : inicial

  function alTeclear(evento: KeyboardEvent): void {
    if (evento.key === 'Escape' && busqueda) {
      // The first Escape empties the search; only the next one closes the menu.
      evento.preventDefault()
      setBusqueda('')
    }
    if (evento.key !== 'Enter') return
    const [unico, ...otros] = buscarEnMenu(buscables, busqueda) ?? []
    if (!unico || otros.length > 0) return
    onElegir(unico)
    setBusqueda('')
  }

  return (
    <section aria-label="Menú" className="flex min-h-0 flex-1 flex-col">
      <EntradaBusqueda
        enterKeyHint="done"
        aria-label="Buscar en el menú"
        limpiar="Borrar búsqueda"
        placeholder="Buscar platillo, proteína o categoría…"
        valor={busqueda}
        onCambio={setBusqueda}
        onKeyDown={alTeclear}
        className="m-3 mb-1"
      />
      {/* On a phone the bar stands below, within reach of the thumb that holds it. */}
      <div className="max-md:order-last max-md:border-t max-md:bg-card">
        <BarraSecciones
          secciones={secciones}
          activa={resultados ? null : activa}
          sinInternet={sinInternet}
          onPromociones={onPromociones}
          onElegir={(id) => {
            // The sections have to be back before the list can go there.
            flushSync(() => {
              setBusqueda('')
              setElegida(id)
            })
            lista.current?.irA(id)
          }}
        />
      </div>
      {resultados?.length === 0 ? (
        <EstadoVacio
          icono={SearchX}
          titulo={`No encontramos "${buscado.trim()}". Prueba con otra palabra.`}
        />
      ) : cargando && secciones.length === 0 ? (
        <div role="status" aria-label="Cargando el menú" className="grid gap-2 px-3 pt-4">
          {['a', 'b', 'c', 'd', 'e', 'f'].map((lugar) => (
            <Esqueleto key={lugar} className="h-17 rounded-xl" />
          ))}
        </div>
      ) : secciones.length === 0 ? (
        <MenuVacio />
      ) : (
        <ListaMenu
          // Results begin at the top, wherever the menu was scrolled to.
          key={resultados ? 'resultados' : 'menu'}
          ref={lista}
          secciones={resultados ? [seccionDeResultados(resultados)] : secciones}
          piezas={piezas}
          onSeccion={setElegida}
          onElegir={onElegir}
          onQuitar={onQuitar}
          onNota={onNota}
        />
      )}
    </section>
  )
}

function seccionDeResultados(productos: readonly ProductoCatalogo[]): SeccionMenu {
  const titulo = cuantos(productos.length, 'resultado · Enter para agregar', 'resultados')
  return { id: 'resultados', name: 'Resultados', titulo, icon: null, productos }
}
