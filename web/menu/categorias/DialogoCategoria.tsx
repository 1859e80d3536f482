/*
 * Form for the name and icon of a category, both for a new one and for one that exists;
 * `categoria` decides which. What is typed stays in local state until it is sent, and then
 * `guardarCategoria` writes it, tells the caller to read again and closes the form only if it
 * worked.
 */
import { useRef, useState } from 'react'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { Categoria } from '@/menu/carta/leerCarta.ts'
import { ICONOS_CATEGORIA } from '@/menu/categorias/iconosCategoria.ts'
import { lugarSiguiente } from '@/menu/categorias/ordenCategorias.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface DialogoCategoriaProps {
  /** Null makes a new one. */
  readonly categoria: Categoria | null
  /**
   * Needed only for a new category, to place it after the last one.
   */
  readonly categorias: readonly Categoria[]
  /**
   * Called after each attempt to write, a failed one included, and before `onCerrar`.
   */
  readonly onGuardada: () => void
  readonly onCerrar: () => void
}

export function DialogoCategoria({ categoria, categorias, onGuardada, onCerrar }: DialogoCategoriaProps) {
  // A new category has its id from the start: if the answer to the first attempt gets lost, the next one changes the
  // same category.
  const [id] = useState(() => categoria?.id ?? nuevoUuid())
  // The fields take their first values from `categoria` when the form is mounted. Another
  // `categoria` given to a mounted form would not change them, nor the id.
  const [name, setName] = useState(categoria?.name ?? '')
  const [icon, setIcon] = useState(categoria?.icon ?? 'utensils')
  const nombre = useRef<HTMLInputElement>(null)

  async function guardarCategoria(): Promise<void> {
    // A name of nothing but spaces is not sent; the cursor goes back to the field.
    if (!name.trim()) return nombre.current?.focus()
    // A change sends only name and icon, so the category keeps its place. A new one goes to the
    // end: after places 0, 1 and 2 it gets 3, and in an empty list it gets 0.
    const error = categoria
      ? await cambiarFila('categories', categoria, { name, icon })
      : await crearFila('categories', id, { name, icon, display_order: lugarSiguiente(categorias) })
    // After a failure too: without an answer it may be there, and whoever closes the form would make it again.
    onGuardada()
    // The form stays open with what was typed, and another attempt uses the same id.
    if (error) {
      avisar.error('No se pudo guardar', { descripcion: mensajeDeError(error) })
      return
    }
    avisar.exito(categoria ? 'Categoría actualizada' : 'Categoría creada')
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo={categoria ? 'Editar categoría' : 'Nueva categoría'}
      ancho="chico"
      accion="Guardar"
      onEnviar={guardarCategoria}
      onCerrar={onCerrar}
      className="gap-5"
    >
      <Campo etiqueta="Nombre">
        <Entrada
          ref={nombre}
          autoFocus
          autoComplete="off"
          placeholder="Ej. Bebidas"
          value={name}
          onChange={(evento) => setName(evento.target.value)}
        />
      </Campo>
      <fieldset>
        <legend className="mb-2 text-sm font-medium">Icono</legend>
        <div className="grid grid-cols-2 gap-2">
          {ICONOS_CATEGORIA.map(({ clave, etiqueta, icono: Icono }) => (
            <button
              key={clave}
              type="button"
              aria-pressed={clave === icon}
              onClick={() => setIcon(clave)}
              className="flex min-h-12 items-center gap-3 rounded-lg border bg-card px-3 text-sm hover:bg-accent aria-pressed:border-enfasis aria-pressed:bg-enfasis/6 aria-pressed:font-medium aria-pressed:inset-ring aria-pressed:inset-ring-enfasis"
            >
              <Icono aria-hidden className="size-5 text-enfasis" strokeWidth={1.75} />
              {etiqueta}
            </button>
          ))}
        </div>
      </fieldset>
    </DialogoFormulario>
  )
}
