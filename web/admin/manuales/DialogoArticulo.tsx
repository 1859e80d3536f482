/*
 * Writes a new article or edits an existing one in a form. The form works on a copy held in state,
 * so the article passed in stays as it was read and serves as the base for comparing. On saving,
 * changed text is first checked against what the server holds now, and a text written by someone
 * else stops the save. Then the row is changed or created, and on success the result goes to the
 * caller, while a failure leaves the form as typed.
 */
import { Eye, EyeOff } from 'lucide-react'
import { useRef, useState } from 'react'
import type { Articulo } from '@/admin/manuales/Articulo.ts'
import type { Categoria } from '@/admin/manuales/Categoria.ts'
import { siguienteLugar } from '@/admin/manuales/siguienteLugar.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoArticuloProps {
  /** Null opens a new one. */
  readonly articulo: Articulo | null
  /** The category that a new one begins with. */
  readonly categoriaInicial: string | null
  readonly categorias: readonly Categoria[]
  /**
   * Used to work out a new article's place, so it has to include those already in the chosen
   * category.
   */
  readonly articulos: readonly Articulo[]
  /**
   * Gets the form's values with the time of this save, and is called after a successful save
   * alone.
   */
  readonly onGuardado: (guardado: Articulo) => void
  readonly onCerrar: () => void
}

/**
 * The article is read into state on mounting. A different one passed later would not refill the
 * form, so each opening needs a fresh mount.
 */
export function DialogoArticulo({
  articulo,
  categoriaInicial,
  categorias,
  articulos,
  onGuardado,
  onCerrar,
}: DialogoArticuloProps) {
  // Built once, so a new article keeps its id through every attempt. If the answer to a first save
  // is lost, the next one carries the same id instead of making a second article. With no initial
  // category the id is '', which keeps the save button disabled until one is chosen.
  const [inicial] = useState<Articulo>(
    () =>
      articulo ?? {
        id: nuevoUuid(),
        category_id: categoriaInicial ?? '',
        title: '',
        content: '',
        is_published: true,
        display_order: 0,
        updated_at: '',
      },
  )
  const [forma, setForma] = useState(inicial)
  /** The text as it was read, and as it was sent: an answer may have got lost. */
  const deAqui = useRef([inicial.content])
  // Merges into the latest state and not into the one of this render, so two changes in a row do
  // not undo each other.
  const cambiar = (cambios: Partial<Articulo>) => setForma((actual) => ({ ...actual, ...cambios }))
  const { id, title, content, category_id, is_published } = forma

  // True when the row is there and its text is none that this form has read or sent. Say it read
  // 'A' and sent 'B', but the answer got lost: finding 'A' or 'B' is no conflict, finding 'C' is.
  // No row gives false.
  async function otroLoEscribio(): Promise<boolean> {
    const { data } = await clienteBackend
      .from('kb_articles')
      .select('content')
      .eq('id', id)
      .abortSignal(limiteDeEspera())
      .maybeSingle()
    return data !== null && !deAqui.current.includes(data.content)
  }

  async function guardarArticulo(): Promise<void> {
    // The server is asked just when the text differs from the one opened; a new article has no
    // earlier text to overwrite, and a change of title alone skips the question.
    if (articulo && content !== articulo.content && (await otroLoEscribio())) {
      return avisar.error('Alguien más cambió este artículo', {
        descripcion: 'Copia tu texto, ciérralo y recarga la página: guardado ahora, borraría el suyo.',
      })
    }
    // Noted before sending, not after: if the answer is lost, the next attempt has to recognise
    // this text as its own, or it would blame someone else for it.
    deAqui.current.push(content)
    // Taken once, so that the changed row and the article handed to onGuardado bear the same time.
    const updated_at = momentoServidor()
    const fila = { title, content, category_id, is_published }
    // Just a new article gets a place, counted among those of its own category. Editing sends no
    // display_order, so an article moved to another category keeps the number it had.
    const error = articulo
      ? await cambiarFila('kb_articles', articulo, { ...fila, updated_at })
      : await crearFila('kb_articles', id, {
          ...fila,
          display_order: siguienteLugar(articulos.filter((otro) => otro.category_id === category_id)),
        })
    // Returns before onGuardado, so the typed text is still in the form for another attempt.
    if (error) return avisar.error('Error al guardar el artículo', { descripcion: mensajeDeError(error) })
    avisar.exito(articulo ? 'Artículo actualizado' : 'Artículo creado')
    onGuardado({ ...forma, updated_at })
  }

  // Title and category are required, and a title of spaces alone does not count. The trimming is
  // for this check; the title is sent as typed. Content may be empty.
  return (
    <DialogoFormulario
      titulo={articulo ? 'Editar artículo' : 'Nuevo artículo'}
      accion="Guardar"
      ancho="grande"
      disabled={!title.trim() || !category_id}
      soloBoton
      onEnviar={guardarArticulo}
      onCerrar={onCerrar}
      className="sm:grid-cols-[1fr_auto]"
    >
      <Campo etiqueta="Título" className="sm:col-span-2">
        <Entrada
          autoFocus={!articulo}
          autoComplete="off"
          placeholder="Título del artículo"
          value={title}
          onChange={({ target }) => cambiar({ title: target.value })}
        />
      </Campo>
      <Campo etiqueta="Categoría" ayuda={categorias.length === 0 ? 'No hay categorías aún' : undefined}>
        <Selector
          placeholder="Seleccionar categoría"
          valor={category_id || undefined}
          onCambio={(elegida) => cambiar({ category_id: elegida })}
          opciones={categorias.map(({ id: valor, name: etiqueta }) => ({ valor, etiqueta }))}
        />
      </Campo>
      <Button
        variant="outline"
        className="sm:mt-6.5"
        onClick={() => cambiar({ is_published: !is_published })}
      >
        {is_published ? <Eye aria-hidden className="text-success" /> : <EyeOff aria-hidden />}
        {is_published ? 'Publicado' : 'Borrador'}
      </Button>
      <Campo etiqueta="Contenido" className="sm:col-span-2">
        <AreaTexto
          rows={16}
          // A pasted manual would lose its end without a word.
          maxLength={undefined}
          placeholder="Contenido (soporta formato markdown básico: # título, - listas, > citas)"
          className="field-sizing-fixed max-h-none resize-y font-mono"
          value={content}
          onChange={({ target }) => cambiar({ content: target.value })}
        />
      </Campo>
    </DialogoFormulario>
  )
}
