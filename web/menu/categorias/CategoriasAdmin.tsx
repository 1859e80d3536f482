/*
 * Lists the categories with buttons to move, open, edit and delete them. The list itself belongs
 * to the caller: a move is shown through `onOrden` while `guardarLugar` stores it in the
 * background, and `onCambio` tells the caller that the stored data may differ from what is shown.
 * Only the open form, the row being deleted and the queue of pending moves are kept here.
 */
import { ArrowDown, ArrowUp, LayoutList, Pencil, Plus, Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { Carta, Categoria } from '@/menu/carta/leerCarta.ts'
import { DialogoCategoria } from '@/menu/categorias/DialogoCategoria.tsx'
import { iconoDeCategoria } from '@/menu/categorias/iconosCategoria.ts'
import { moverCategoria } from '@/menu/categorias/ordenCategorias.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface CategoriasAdminProps {
  readonly carta: Carta
  /** Shows another order before it is stored. */
  readonly onOrden: (categorias: readonly Categoria[]) => Promise<void>
  /**
   * Called when a move could not be stored, and after each attempt to save in the dialog, whether
   * it worked or not.
   */
  readonly onCambio: () => void
  readonly onVerProductos: (categoria: Categoria) => void
  /**
   * `productos` is how many products the category holds. The row's delete button is off while the
   * promise is pending, so it has to settle only when the deletion is over.
   */
  readonly onEliminar: (categoria: Categoria, productos: number) => Promise<void>
}

/** The categories in the order in which everybody sees them. */
export function CategoriasAdmin({
  carta: { categorias, productos },
  onOrden,
  onCambio,
  onVerProductos,
  onEliminar,
}: CategoriasAdminProps) {
  // Null means that the form is closed; an object with a null `categoria` means that it is open
  // for a new one. The two nulls must not be mixed up.
  const [enForma, setEnForma] = useState<{ readonly categoria: Categoria | null } | null>(null)
  // The id of the category whose deletion is under way.
  const [eliminando, setEliminando] = useState<string | null>(null)
  // Changes of the order are stored one after the other: of two that travel together the older one could win.
  const escrituras = useRef(Promise.resolve())

  // Swaps a category with its neighbour: the write is queued first, then the new order is shown
  // without waiting for the backend.
  async function mover(lugar: number, paso: -1 | 1): Promise<void> {
    const [movida, vecina] = [categorias[lugar], categorias[lugar + paso]]
    // At either end there is no neighbour: moving the first one up looks at place -1, finds
    // undefined and leaves everything as it is.
    if (!movida || !vecina) return
    // The two categories are taken from the list as it was at the press, so a queued write keeps
    // its meaning when the list changes before its turn. The chain goes on only while each step
    // resolves; `guardarLugar` therefore deals with the returned error itself and must not throw,
    // or the later moves would not be sent.
    escrituras.current = escrituras.current.then(() => guardarLugar(movida, vecina, paso))
    await onOrden(moverCategoria(categorias, lugar, paso))
  }

  // Sends which neighbour was passed and on which side, not a number for the place. In A, B, C,
  // moving C up sends C with neighbour B and `p_antes` true, for A, C, B; moving A down sends A
  // with neighbour B and `p_antes` false, for B, A, C.
  async function guardarLugar(movida: Categoria, vecina: Categoria, paso: -1 | 1): Promise<void> {
    const { error } = await rpcSeguro('mover_categoria', {
      p_categoria: movida.id,
      p_vecina: vecina.id,
      p_antes: paso === -1,
    })
    if (!error) return
    avisar.error('No se pudo cambiar el orden', { descripcion: mensajeDeError(error) })
    // The list already shows the order that was not stored, so the caller has to bring back the
    // real one.
    onCambio()
  }

  async function eliminar(categoria: Categoria, cuantos: number): Promise<void> {
    // Turns off the delete button of this row until the caller is done, so that a second press
    // does not start the same deletion again.
    setEliminando(categoria.id)
    await onEliminar(categoria, cuantos)
    setEliminando(null)
  }

  return (
    <div className="grid max-w-3xl grid-cols-[minmax(0,1fr)] gap-4">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-sm text-muted-foreground">
          El orden de esta lista es el que ven tus clientes y meseros.
        </p>
        <Button onClick={() => setEnForma({ categoria: null })} className="max-sm:w-full">
          <Plus aria-hidden />
          Nueva categoría
        </Button>
      </div>
      {categorias.length === 0 ? (
        <EstadoVacio
          icono={LayoutList}
          titulo="Aún no hay categorías"
          texto="Agrupa tus productos como los busca la gente: entradas, platos fuertes, bebidas."
        />
      ) : (
        <ul className="@container divide-y rounded-xl border bg-card">
          {categorias.map((categoria, lugar) => {
            const { id, name, icon } = categoria
            const Icono = iconoDeCategoria(icon)
            // Counts all products of the category, those switched off too. The same number is
            // shown in the row and handed to `onEliminar`.
            const cuantos = productos.filter(({ category_id }) => category_id === id).length
            return (
              <li
                key={id}
                className="flex items-center px-1 py-1.5 @max-2xs:flex-wrap @max-2xs:justify-end @md:gap-1 @md:px-2"
              >
                <BotonIcono
                  icono={ArrowUp}
                  etiqueta={`Subir ${name}`}
                  disabled={lugar === 0}
                  onClick={() => void mover(lugar, -1)}
                />
                <BotonIcono
                  icono={ArrowDown}
                  etiqueta={`Bajar ${name}`}
                  disabled={lugar === categorias.length - 1}
                  onClick={() => void mover(lugar, 1)}
                />
                <button
                  type="button"
                  onClick={() => onVerProductos(categoria)}
                  className="flex min-h-12 min-w-0 flex-1 items-center gap-2 rounded-lg px-1 text-left hover:bg-accent @max-2xs:order-first @max-2xs:basis-full @max-2xs:px-3 @md:gap-3 @md:px-2"
                >
                  <Icono aria-hidden className="size-5 shrink-0 text-enfasis" strokeWidth={1.75} />
                  <span className="min-w-0">
                    <span className="block text-sm/tight font-medium wrap-break-word @md:text-base/tight">
                      {name}
                    </span>
                    <span className="block text-xs text-muted-foreground tabular-nums">
                      {cuantos} {cuantos === 1 ? 'producto' : 'productos'}
                    </span>
                  </span>
                </button>
                <BotonIcono
                  icono={Pencil}
                  etiqueta={`Editar ${name}`}
                  onClick={() => setEnForma({ categoria })}
                />
                <BotonIcono
                  icono={Trash2}
                  etiqueta={`Eliminar ${name}`}
                  disabled={eliminando === id}
                  onClick={() => void eliminar(categoria, cuantos)}
                />
              </li>
            )
          })}
        </ul>
      )}
      {enForma && (
        <DialogoCategoria
          categoria={enForma.categoria}
          categorias={categorias}
          onGuardada={onCambio}
          onCerrar={() => setEnForma(null)}
        />
      )}
    </div>
  )
}
