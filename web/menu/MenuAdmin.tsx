/*
 * Draws the menu's administration as four tabs and, over them, at most one dialog: the product
 * editor or the recipe. `useCarta` supplies the one copy of the menu that the product, category
 * and promotion tabs and both dialogs share; until it is there, those tabs show a placeholder.
 * Small changes are patched into that copy through `mostrarCambio`, while saved or deleted things
 * make `cargarMenuAdmin` read it again. The slideshow tab does not depend on it.
 */
import { BookOpenText, Tag } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import type { Carta, Producto } from '@/menu/carta/leerCarta.ts'
import { useCarta } from '@/menu/carta/useCarta.ts'
import { CategoriasAdmin } from '@/menu/categorias/CategoriasAdmin.tsx'
import { eliminarCategoria } from '@/menu/categorias/eliminarCategoria.ts'
import { useDisponibilidad } from '@/menu/disponibilidad/useDisponibilidad.ts'
import { EditorProducto } from '@/menu/editor/EditorProducto.tsx'
import { eliminarProducto } from '@/menu/editor/eliminarProducto.ts'
import { type FiltrosPlatillos, SIN_FILTROS } from '@/menu/productos/filtrarPlatillos.ts'
import { ProductosAdmin } from '@/menu/productos/ProductosAdmin.tsx'
import { PromocionesAdmin } from '@/menu/promociones/PromocionesAdmin.tsx'
import { DialogoReceta } from '@/menu/recetas/DialogoReceta.tsx'
import { SlideshowMenu } from '@/menu/slideshow/SlideshowMenu.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

/**
 * The product is kept as it was when the dialog opened: reading the menu again replaces `carta`,
 * not this object. A null product stands for a new one, which only the editor accepts.
 */
type Abierto =
  | { readonly tipo: 'editor'; readonly producto: Producto | null }
  | { readonly tipo: 'receta'; readonly producto: Producto }

/** What the restaurant sells, at which price and where: every screen that sells reads what this one writes. */
export default function MenuAdmin() {
  const [tab, fijarTab] = useTabParam('products')
  const { carta, falla, cargarMenuAdmin, mostrarCambio } = useCarta()
  // Kept above the tabs because the category tab sets a filter too. The order given here overrides
  // the one in `SIN_FILTROS`.
  const [filtros, setFiltros] = useState<FiltrosPlatillos>({ ...SIN_FILTROS, orden: 'name' })
  const [abierto, setAbierto] = useState<Abierto | null>(null)
  const { cambiando, cambiarDisponibilidadSucursal } = useDisponibilidad({
    // Patches one product in the newest copy of the menu, not in the one this render saw, so
    // changes made in quick succession do not undo each other.
    mostrar: (id, cambios) =>
      mostrarCambio((actual) => ({
        ...actual,
        productos: actual.productos.map((uno) => (uno.id === id ? { ...uno, ...cambios } : uno)),
      })),
    recargar: cargarMenuAdmin,
  })
  const cerrar = () => setAbierto(null)
  const abrirEditorProducto = (producto: Producto | null) => setAbierto({ tipo: 'editor', producto })
  // Called from the list and from within the editor. In the second case the recipe takes the
  // editor's place, since one state holds both.
  const abrirReceta = (producto: Producto) => setAbierto({ tipo: 'receta', producto })
  // Merges over the current filters: passing only `categoria` leaves the order and the rest as
  // they were.
  const cambiarFiltros = (cambios: Partial<FiltrosPlatillos>) =>
    setFiltros((actuales) => ({ ...actuales, ...cambios }))

  return (
    <Layout>
      <PageHeader titulo="Menú y promociones" icono={BookOpenText} />
      <Pestanas value={tab} onValueChange={fijarTab}>
        <ListaPestanas>
          <Pestana value="products">Productos</Pestana>
          <Pestana value="categories">Categorías</Pestana>
          <Pestana value="promotions">
            <Tag aria-hidden />
            Promociones
          </Pestana>
          <Pestana value="slideshow">Slideshow del sitio</Pestana>
        </ListaPestanas>
        <PanelPestana value="products">
          {carta ? (
            <ProductosAdmin
              carta={carta}
              filtros={filtros}
              onFiltros={cambiarFiltros}
              cambiando={cambiando}
              onDisponible={(producto, disponible) =>
                void cambiarDisponibilidadSucursal(producto, disponible)
              }
              onNuevo={() => abrirEditorProducto(null)}
              onCategorias={() => fijarTab('categories')}
              onEditar={abrirEditorProducto}
              onReceta={abrirReceta}
            />
          ) : (
            <CartaCargando falla={falla} />
          )}
        </PanelPestana>
        <PanelPestana value="categories">
          {carta ? (
            <CategoriasAdmin
              carta={carta}
              onOrden={(categorias) => mostrarCambio((actual) => ({ ...actual, categorias }))}
              onCambio={() => void cargarMenuAdmin()}
              onVerProductos={({ id }) => {
                // The filter is set along with the tab, so the product list opens already narrowed
                // to this category. Other filters stay in force and may narrow it further.
                cambiarFiltros({ categoria: id })
                fijarTab('products')
              }}
              onEliminar={async (categoria, productos) => {
                // Reads the menu again only when the deletion reports success. Being awaited, the
                // reading also belongs to the promise that the category tab receives.
                if (await eliminarCategoria(categoria, productos)) await cargarMenuAdmin()
              }}
            />
          ) : (
            <CartaCargando falla={falla} />
          )}
        </PanelPestana>
        <PanelPestana value="promotions">
          {carta ? <PromocionesAdmin categorias={carta.categorias} /> : <CartaCargando falla={falla} />}
        </PanelPestana>
        <PanelPestana value="slideshow">
          <SlideshowMenu />
        </PanelPestana>
      </Pestanas>
      {carta && abierto?.tipo === 'editor' && (
        <EditorProducto
          producto={abierto.producto}
          carta={carta}
          onGuardado={() => void cargarMenuAdmin()}
          onEliminar={async (producto) => {
            // Without a deletion the editor stays open and nothing is read again.
            if (!(await eliminarProducto(producto))) return
            // Closed before the menu is read, so the editor does not linger on a product that is
            // gone.
            cerrar()
            void cargarMenuAdmin()
          }}
          onReceta={abrirReceta}
          onCerrar={cerrar}
        />
      )}
      {carta && abierto?.tipo === 'receta' && (
        <DialogoReceta
          producto={abierto.producto}
          copiables={conReceta(carta, abierto.producto)}
          onGuardada={() => void cargarMenuAdmin()}
          onCerrar={cerrar}
        />
      )}
    </Layout>
  )
}

/**
 * Finds the dishes whose recipe can be copied into `salvo`. With recipe rows for p1, p1 and p2,
 * and p1 open, only p2 is offered: the set folds repeated rows into one, and a dish is no source
 * for itself.
 */
function conReceta({ productos, recetas }: Carta, salvo: Producto): Producto[] {
  const suyos = new Set(recetas.map(({ product_id }) => product_id))
  return productos.filter(({ id }) => id !== salvo.id && suyos.has(id))
}

/**
 * Stands in for a tab while there is no menu. `falla` goes to the notice above the grey rows,
 * which remain either way.
 */
function CartaCargando({ falla }: { readonly falla: boolean }) {
  return (
    <div className="grid gap-4">
      <AvisoDeLectura falla={falla} />
      <div role="status" aria-label="Cargando el menú" className="grid gap-2">
        <Esqueleto className="mb-4 h-11" />
        {['a', 'b', 'c', 'd', 'e', 'f'].map((lugar) => (
          <Esqueleto key={lugar} className="h-18 rounded-xl" />
        ))}
      </div>
    </div>
  )
}
