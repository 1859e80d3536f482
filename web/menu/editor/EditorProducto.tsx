/*
 * Edits one product in a dialog, or makes a new one, together with its promotions and proteins.
 * What was there when the form opened is kept beside what is typed; the difference tells whether
 * there are unsaved changes and goes along to the save. Proteins are read separately, and until
 * they arrive the price is shown as loading and left out of the save. On saving, `guardar` takes
 * in a half-typed protein, checks the form, has the price confirmed, and only then stores.
 * `ocupado` locks the dialog while a save or a removal runs.
 */
import { BookOpenText, Trash2 } from 'lucide-react'
import { type FormEvent, useRef, useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { mismosDatos } from '@/core/colecciones/cambios.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { notaDePrecio } from '@/core/empresa/notaDePrecio.ts'
import { CampoImagen } from '@/core/imagenes/CampoImagen.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { confirmarPrecio } from '@/menu/carta/confirmarPrecio.ts'
import type { Carta, Producto } from '@/menu/carta/leerCarta.ts'
import { agotadoEnSucursal } from '@/menu/disponibilidad/agotadoEnSucursal.ts'
import { textoDisponibilidad } from '@/menu/disponibilidad/textoDisponibilidad.ts'
import { type FormaProducto, formaDeProducto, revisarProducto } from '@/menu/editor/FormaProducto.ts'
import { guardarProducto } from '@/menu/editor/guardarProducto.ts'
import { RenglonInterruptor } from '@/menu/editor/RenglonInterruptor.tsx'
import { esTresPorDos, llevaYPaga } from '@/menu/promociones/Promocion.ts'
import { EditorProteinas } from '@/menu/proteinas/EditorProteinas.tsx'
import {
  conProteina,
  PROTEINA_EN_BLANCO,
  type Proteina,
  precioDesdeProteinas,
} from '@/menu/proteinas/Proteina.ts'
import { leerProteinas } from '@/menu/proteinas/proteinasGuardadas.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { BotonCancelar, Dialogo } from '@/ui/Dialogo.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { salirSinGuardar } from '@/ui/usePreguntarPorCambios.ts'

/**
 * Stands for null in the selector's list of values, and is turned back into null when chosen.
 */
const SIN_ESTACION = 'none'

interface EditorProductoProps {
  /** Null makes a new one. */
  readonly producto: Producto | null
  readonly carta: Carta
  /**
   * Also called after a failed save, so it must not be taken as proof that something was stored.
   */
  readonly onGuardado: () => void
  readonly onEliminar: (producto: Producto) => Promise<void>
  /**
   * Called only when there is nothing unsaved or the person agreed to lose it.
   */
  readonly onReceta: (producto: Producto) => void
  readonly onCerrar: () => void
}

export function EditorProducto({
  producto,
  carta,
  onGuardado,
  onEliminar,
  onReceta,
  onCerrar,
}: EditorProductoProps) {
  const { branches } = useBranch()
  // Made once for the life of the form. If a save of a new product fails halfway, the next try
  // uses the same id and does not create a second product.
  const [id] = useState(() => producto?.id ?? nuevoUuid())
  // Stays as it was at opening even if `carta` is read again, since it is the measure for unsaved
  // changes.
  const [inicial] = useState(() => formaDeProducto(producto, carta))
  const [forma, setForma] = useState(inicial)
  // The promotions as they were when the form opened: what somebody links meanwhile is not this form's to undo.
  const [promocionesDeAntes] = useState(() =>
    carta.participaciones
      .filter(({ product_id }) => product_id === id)
      .map(({ promotion_id }) => promotion_id),
  )
  const [promociones, setPromociones] = useState(promocionesDeAntes)
  // Null means that nobody has touched the proteins, so the stored ones count. A new product has
  // none to read and starts with an empty list, which makes its price editable at once.
  const [editadas, setEditadas] = useState<readonly Proteina[] | null>(producto ? null : [])
  const { datos: guardadas = null } = useLectura({
    clave: ['proteinas', id],
    leer: () => leerProteinas(id),
    activa: producto !== null,
  })
  // Three cases: null while the stored proteins are still unknown, the stored list once it is
  // read, and the edited list from the first change on. A later reading therefore cannot overwrite
  // what somebody has edited.
  const proteinas = editadas ?? guardadas
  // Kept here and not in the protein editor, because saving and the check for unsaved changes both
  // need to know of a protein that was typed but not added.
  const [escrita, setEscrita] = useState(PROTEINA_EN_BLANCO)
  const [ocupado, setOcupado] = useState<'guardando' | 'eliminando' | null>(null)
  const nombre = useRef<HTMLInputElement>(null)
  // The photo is compared by identity, so a newly chosen file counts as a change. Proteins that
  // are not read yet stand as an empty list on both sides, so neither the loading nor its end
  // looks like an edit.
  const hayCambios =
    forma.foto !== inicial.foto ||
    !mismosDatos(
      [forma, promociones, proteinas ?? [], escrita],
      [inicial, promocionesDeAntes, guardadas ?? [], PROTEINA_EN_BLANCO],
    )
  // Builds on the latest state, so two changes before the next render do not undo each other.
  const cambiar = (cambios: Partial<FormaProducto>) => setForma((actual) => ({ ...actual, ...cambios }))

  // Moves the typed protein into the list and returns the whole list, or null with a notice if it
  // is incomplete. The caller needs the return value because `editadas` does not change until the
  // next render.
  function agregarProteina(): readonly Proteina[] | null {
    // The stored proteins go along so that one that was taken out and typed again gets its old id
    // back. Stored as Res at 99, removed and typed at 105, it is saved as a new price for the same
    // protein.
    const todas = conProteina(proteinas ?? [], escrita, guardadas ?? [])
    if (todas) {
      setEditadas(todas)
      setEscrita(PROTEINA_EN_BLANCO)
    } else {
      avisar.error('Faltan datos', { descripcion: 'Escribe el nombre de la proteína y su precio.' })
    }
    return todas
  }

  async function guardar(evento: FormEvent): Promise<void> {
    evento.preventDefault()
    // A protein that was typed and not added yet would be lost without a word.
    const sinAgregar = escrita.nombre.trim() !== '' || escrita.precio !== ''
    // Null has two meanings here: a typed protein that was refused, or stored proteins that are
    // not known yet. The next line stops only for the first; with the second the save goes on and
    // leaves proteins and price alone.
    const todas = sinAgregar ? agregarProteina() : proteinas
    if (sinAgregar && !todas) return
    const revision = revisarProducto(forma, producto, carta, todas, promociones)
    // No notice is given; the cursor in the empty field shows what is missing.
    if (revision.tipo === 'sinNombre') return nombre.current?.focus()
    if (revision.tipo === 'incompleto') {
      avisar.error(revision.titulo, { descripcion: revision.texto })
      return
    }
    // Set before the first await, so the button is already disabled while the price is being
    // confirmed and a second press does not start another save.
    setOcupado('guardando')
    const antes = producto?.price ?? null
    // The record has no price while the proteins are unknown. The earlier one then takes its
    // place, so a dish at 90 is compared with 90.
    const { name, price = antes } = revision.registro
    // A refusal unlocks the form and keeps everything typed, so the price can be corrected.
    if (price !== null && !(await confirmarPrecio(name, price, antes))) return setOcupado(null)
    try {
      // Both results tell of parts that failed although the product itself was stored. They are
      // therefore told after the success, while a failure of the product or its promotions lands
      // in the catch.
      const { sinFoto, errorProteinas } = await guardarProducto({
        id,
        previo: producto,
        registro: revision.registro,
        area: revision.area,
        estaciones: carta.estaciones,
        foto: forma.foto instanceof File ? forma.foto : null,
        promociones: { antes: promocionesDeAntes, ahora: promociones },
        proteinas: todas && { antes: guardadas ?? [], ahora: todas },
      })
      // `ocupado` stays set on this path, since the form has done its work. The notices below do
      // not depend on the dialog and follow its closing.
      onCerrar()
      avisar.exito(producto ? 'Producto actualizado' : 'Producto creado', {
        descripcion: `${forma.name.trim()} quedó guardado${forma.available ? '.' : ' (apagado: no aparece en el menú).'}`,
      })
      // The proteins are no longer in an open form, so the notice sends the person back to look at
      // them.
      if (errorProteinas) {
        avisar.error('No se guardaron las proteínas', {
          descripcion: `Ábrelo de nuevo y revísalas. ${errorProteinas}`,
        })
      }
      if (sinFoto) {
        avisar.error('No se guardó la foto', {
          descripcion: 'Ábrelo de nuevo y vuelve a elegirla, en JPG o PNG.',
        })
      }
      onGuardado()
    } catch (causa) {
      avisar.error('Error', { descripcion: mensajeDeError(causa) })
      // Only a failure unlocks the form, which stays open with its contents for another try.
      setOcupado(null)
      // The menu is read again: the product may be stored although no answer came.
      onGuardado()
    }
  }

  /** The recipe takes the place of this form. */
  async function abrirReceta(platillo: Producto): Promise<void> {
    // The question is asked only if there are changes; otherwise the recipe opens directly.
    if (!hayCambios || (await salirSinGuardar())) onReceta(platillo)
  }

  async function eliminar(): Promise<void> {
    if (!producto) return
    setOcupado('eliminando')
    // The dialog stays locked until this ends, so no save can start while a removal is under way.
    await onEliminar(producto)
    setOcupado(null)
  }

  // Empty for a new product, which is not yet off sale anywhere. The names go into the help text
  // of the menu switch.
  const agotadoEn = branches.filter((sucursal) => producto && agotadoEnSucursal(producto, sucursal.id))

  return (
    <Dialogo
      abierto
      // While something is being stored, the form waits for the answer.
      onCambio={() => !ocupado && onCerrar()}
      escrito={hayCambios && !ocupado}
      titulo={producto?.name ?? 'Nuevo producto'}
      ancho="grande"
      pie={
        <>
          {producto && (
            <div className="flex gap-2 max-sm:order-last max-sm:*:flex-1 sm:mr-auto">
              <Button
                variant="ghost"
                className="text-destructive"
                ocupado={ocupado === 'eliminando'}
                disabled={ocupado !== null}
                onClick={() => void eliminar()}
              >
                <Trash2 aria-hidden />
                Eliminar
              </Button>
              <Button variant="ghost" disabled={ocupado !== null} onClick={() => void abrirReceta(producto)}>
                <BookOpenText aria-hidden />
                Receta
              </Button>
            </div>
          )}
          <div className="flex gap-2 max-sm:*:flex-1">
            <BotonCancelar disabled={ocupado !== null} />
            <Button
              type="submit"
              form="producto"
              ocupado={ocupado === 'guardando'}
              disabled={ocupado !== null}
            >
              {ocupado === 'guardando' ? 'Guardando…' : 'Guardar'}
            </Button>
          </div>
        </>
      }
    >
      <form
        id="producto"
        noValidate
        onSubmit={(evento) => void guardar(evento)}
        className="grid grid-cols-[minmax(0,1fr)] gap-x-6 gap-y-5 sm:grid-cols-[15rem_minmax(0,1fr)] sm:grid-rows-[auto_1fr]"
      >
        <CampoImagen
          etiqueta="Foto del producto"
          subir="Agregar foto"
          quitar="Quitar foto"
          valor={forma.foto}
          onElegir={(foto) => cambiar({ foto })}
          onQuitar={() => cambiar({ foto: null })}
          className="[&>legend]:sr-only"
        />

        <div className="grid content-start gap-5 sm:row-span-2">
          <Campo etiqueta="Nombre">
            <Entrada
              ref={nombre}
              autoFocus={producto === null}
              autoComplete="off"
              placeholder="Ej. Platillo de la casa"
              value={forma.name}
              onChange={(evento) => cambiar({ name: evento.target.value })}
            />
          </Campo>
          <Campo etiqueta="Descripción">
            <AreaTexto
              rows={2}
              placeholder="Lo que lleva, como lo leerá el cliente"
              value={forma.description}
              onChange={(evento) => cambiar({ description: evento.target.value })}
              className="min-h-18"
            />
          </Campo>
          <div className="grid items-start gap-5 md:grid-cols-2">
            <Campo etiqueta="Categoría">
              <Selector
                placeholder="Selecciona categoría"
                valor={forma.category_id}
                onCambio={(category_id) => cambiar({ category_id })}
                opciones={carta.categorias.map(({ id: valor, name }) => ({ valor, etiqueta: name }))}
              />
            </Campo>
            <Campo etiqueta="Estación de cocina" ayuda="(para varias, usa Áreas de preparación)">
              <Selector
                valor={forma.estacion ?? SIN_ESTACION}
                onCambio={(elegida) => cambiar({ estacion: elegida === SIN_ESTACION ? null : elegida })}
                opciones={[
                  { valor: SIN_ESTACION, etiqueta: 'Sin estación' },
                  ...carta.estaciones.map(({ id: valor, name }) => ({ valor, etiqueta: name })),
                ]}
              />
            </Campo>
          </div>

          <section aria-labelledby="precio" className="grid gap-4 border-t pt-5">
            <h3 id="precio" className="font-semibold">
              Precio
            </h3>
            {proteinas ? (
              <>
                <PrecioDelPlatillo forma={forma} proteinas={proteinas} onCambio={cambiar} />
                <EditorProteinas
                  value={proteinas}
                  onChange={setEditadas}
                  escrita={escrita}
                  onEscrita={setEscrita}
                  onAgregar={agregarProteina}
                />
              </>
            ) : (
              <div role="status" aria-label="Cargando el precio" className="grid gap-4">
                <Esqueleto className="h-11" />
                <Esqueleto className="h-40" />
              </div>
            )}
          </section>

          <section aria-labelledby="promociones" className="border-t pt-5">
            <h3 id="promociones" className="font-semibold">
              Promociones
            </h3>
            {carta.promociones.length === 0 ? (
              <p className="mt-2 text-sm text-muted-foreground">No hay promociones activas.</p>
            ) : (
              <div className="divide-y">
                {carta.promociones.map((promocion) => (
                  <RenglonInterruptor
                    key={promocion.id}
                    etiqueta={promocion.name}
                    ayuda={esTresPorDos(promocion) ? llevaYPaga(promocion.ranuras) : 'Precio fijo'}
                    valor={promociones.includes(promocion.id)}
                    onCambio={(participa) =>
                      setPromociones((actuales) => [
                        ...actuales.filter((actual) => actual !== promocion.id),
                        ...(participa ? [promocion.id] : []),
                      ])
                    }
                  />
                ))}
              </div>
            )}
          </section>
        </div>

        <div className="divide-y max-sm:border-t max-sm:pt-3">
          <RenglonInterruptor
            etiqueta="En el menú"
            ayuda={textoDisponibilidad(
              forma.available,
              agotadoEn.map(({ name }) => name),
              branches.length,
            )}
            valor={forma.available}
            onCambio={(available) => cambiar({ available })}
          />
          <RenglonInterruptor
            etiqueta="Favorito"
            ayuda="Se destaca en el menú público"
            valor={forma.is_featured}
            onCambio={(is_featured) => cambiar({ is_featured })}
          />
          <RenglonInterruptor
            etiqueta="Solo mesero y caja"
            ayuda="No aparece en el sitio"
            valor={forma.internal_only}
            onCambio={(internal_only) => cambiar({ internal_only })}
          />
        </div>
      </form>
    </Dialogo>
  )
}

interface PrecioDelPlatilloProps {
  readonly forma: FormaProducto
  /**
   * Known by now, though perhaps empty: the editor shows a placeholder until the list is there.
   */
  readonly proteinas: readonly Proteina[]
  readonly onCambio: (cambios: Partial<FormaProducto>) => void
}

function PrecioDelPlatillo({ forma, proteinas, onCambio }: PrecioDelPlatilloProps) {
  // Null means that no protein sets a price, so the dish needs one of its own. Otherwise that
  // field gives way to the lowest protein price, such as 79 for proteins at 149 and 79. What was
  // typed as the dish's price stays in the form and shows again if the proteins go.
  const desde = precioDesdeProteinas(proteinas)
  return (
    <div className={unirClases('grid gap-5 md:grid-cols-2', desde === null ? 'items-start' : 'items-end')}>
      {desde === null ? (
        <Campo etiqueta="Precio" ayuda={notaDePrecio()}>
          <EntradaDinero valor={forma.price} onCambio={(price) => onCambio({ price })} />
        </Campo>
      ) : (
        <p className="flex min-h-11 items-center text-sm">
          <span>
            <strong className="tabular-nums">Desde {formatearMoneda(desde, 'corto')}</strong>, por sus
            proteínas
          </span>
        </p>
      )}
      <Campo etiqueta="Precio antes (opcional)">
        <EntradaDinero
          placeholder="Se muestra tachado"
          className="placeholder:text-sm placeholder:font-normal"
          valor={forma.price_before}
          onCambio={(price_before) => onCambio({ price_before })}
        />
      </Campo>
    </div>
  )
}
