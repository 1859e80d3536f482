import { Plus, SearchX, UtensilsCrossed } from 'lucide-react'
import { useEffect, useMemo, useRef } from 'react'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { Carta, Producto } from '@/menu/carta/leerCarta.ts'
import { seVendeEn } from '@/menu/disponibilidad/seVendeEn.ts'
import { FilaProducto } from '@/menu/productos/FilaProducto.tsx'
import { FiltrosDeProductos } from '@/menu/productos/FiltrosDeProductos.tsx'
import {
  coberturaDeRecetas,
  type FiltrosPlatillos,
  filtrarPlatillos,
  hayFiltros,
  SIN_FILTROS,
} from '@/menu/productos/filtrarPlatillos.ts'
import { platillosDeCarta } from '@/menu/productos/Platillo.ts'
import { renglonesDeLista } from '@/menu/productos/renglonesDeLista.ts'
import { useVendidos } from '@/menu/productos/useVendidos.ts'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { ListaVirtual } from '@/ui/ListaVirtual.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useMovil } from '@/ui/useMovil.ts'

interface ProductosAdminProps {
  readonly carta: Carta
  readonly filtros: FiltrosPlatillos
  readonly onFiltros: (cambios: Partial<FiltrosPlatillos>) => void
  /** Products whose switch waits for the backend. */
  readonly cambiando: ReadonlySet<string>
  readonly onDisponible: (producto: Producto, disponible: boolean) => void
  readonly onNuevo: () => void
  readonly onCategorias: () => void
  readonly onEditar: (producto: Producto) => void
  readonly onReceta: (producto: Producto) => void
}

/** Every product of the menu, to be found, edited and switched off. */
export function ProductosAdmin({
  carta,
  filtros,
  onFiltros,
  cambiando,
  onDisponible,
  onNuevo,
  onCategorias,
  onEditar,
  onReceta,
}: ProductosAdminProps) {
  const { currentBranch, currentBranchId: sucursal } = useBranch()
  const vendidos = useVendidos()
  const movil = useMovil()
  const platillos = useMemo(() => platillosDeCarta(carta), [carta])
  const visibles = useMemo(
    () => filtrarPlatillos(platillos, filtros, sucursal, vendidos),
    [platillos, filtros, sucursal, vendidos],
  )
  const renglones = useMemo(
    () => renglonesDeLista(visibles, carta.categorias, filtros),
    [visibles, carta.categorias, filtros],
  )
  const resultados = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another question has its answer at the top, wherever the list was scrolled to
  useEffect(() => {
    const lista = resultados.current
    if (lista && lista.getBoundingClientRect().top < 0) lista.scrollIntoView()
  }, [filtros])
  const sinReceta = filtros.estado === 'sin_receta'
  const cobertura = sinReceta ? coberturaDeRecetas(platillos, vendidos) : null

  // There is nothing to look for yet: one step leads on.
  if (carta.productos.length === 0) {
    return carta.categorias.length === 0 ? (
      <EstadoVacio
        icono={UtensilsCrossed}
        titulo="Tu menú todavía está vacío"
        texto="Crea primero una categoría; después agrega tus productos."
      >
        <Button onClick={onCategorias}>Ir a Categorías</Button>
      </EstadoVacio>
    ) : (
      <EstadoVacio
        icono={UtensilsCrossed}
        titulo="Tu menú todavía está vacío"
        texto={'Agrega tu primer producto con "Nuevo producto".'}
      >
        <Button onClick={onNuevo}>
          <Plus aria-hidden />
          Nuevo producto
        </Button>
      </EstadoVacio>
    )
  }
  return (
    <div className="@container grid grid-cols-[minmax(0,1fr)] gap-3">
      <FiltrosDeProductos
        carta={carta}
        platillos={platillos}
        sucursal={sucursal}
        filtros={filtros}
        onCambio={onFiltros}
        accion={
          <Button onClick={onNuevo}>
            <Plus aria-hidden />
            <span>
              Nuevo<span className="max-sm:hidden"> producto</span>
            </span>
          </Button>
        }
        nota={
          cobertura !== null && (
            <p className="rounded-lg bg-info/10 px-4 py-3 text-sm text-info">
              Las recetas actuales cubren {cobertura} % de lo vendido en 60 días. Empieza por los de arriba:
              son los que más se venden.
            </p>
          )
        }
      />
      <div ref={resultados} className="scroll-mt-44 @4xl:scroll-mt-32">
        {visibles.length === 0 ? (
          <EstadoVacio icono={SearchX} titulo="Ningún producto coincide con esta búsqueda.">
            {hayFiltros(filtros) && (
              <Button variant="link" onClick={() => onFiltros(SIN_FILTROS)}>
                Quitar filtros
              </Button>
            )}
          </EstadoVacio>
        ) : (
          <ListaVirtual
            etiqueta="Productos"
            elementos={renglones}
            clave={({ clave }) => clave}
            // A name of two lines needs its room where the row is narrow.
            altoFila={movil ? 5.5 : 5}
            // A heading needs less than the height that all rows share.
            className={unirClases(renglones[0]?.tipo === 'titulo' && '-mt-7')}
          >
            {(renglon) =>
              renglon.tipo === 'titulo' ? (
                <h2 className="flex h-full items-end pb-3 font-semibold">{renglon.texto}</h2>
              ) : (
                <div className="h-full pb-2">
                  <FilaProducto
                    platillo={renglon.platillo}
                    seVende={seVendeEn(renglon.platillo.producto, sucursal)}
                    cambiando={cambiando.has(renglon.clave)}
                    sucursal={currentBranch?.name}
                    conCategoria={filtros.orden !== 'name'}
                    vendidos={sinReceta ? (vendidos[renglon.clave] ?? 0) : 0}
                    onEditar={onEditar}
                    onReceta={onReceta}
                    onDisponible={onDisponible}
                  />
                </div>
              )
            }
          </ListaVirtual>
        )}
      </div>
      <p className="text-center text-sm text-muted-foreground">
        {visibles.length} de {cuantos(carta.productos.length, 'producto')}. El interruptor lo agota por hoy en
        esta sucursal, o lo repone; para quitarlo del menú, toca la fila y apágalo ahí.
      </p>
    </div>
  )
}
