/*
 * Reads the recipe of one product, lets its lines be edited or copied from another product, and
 * stores it as a whole. While edited, a quantity is text; the lines become ingredients for the
 * cost and for saving. The lines as read are kept beside the edited ones, because saving sends
 * both. If the stored recipe has changed in between, it is read again and merged with the edits,
 * and the dialog stays open so that the result is seen before the next attempt.
 */
import { BookOpenText, PackageOpen, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { CON_LO_DE_LOS_DOS, listaConCambios } from '@/core/colecciones/cambios.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearImporte, formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { esCambio, useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { SelectorBuscable } from '@/core/seleccion/SelectorBuscable.tsx'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { Producto } from '@/menu/carta/leerCarta.ts'
import { costoDeReceta, type Ingrediente, type Insumo, margen } from '@/menu/recetas/costoDeReceta.ts'
import { esCantidad, ingredientesDe, type Renglon } from '@/menu/recetas/Renglon.ts'
import { guardarReceta, leerInsumos, leerReceta } from '@/menu/recetas/recetaGuardada.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { EntradaCantidad } from '@/ui/CampoCantidad.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { escribirNumero, revisaLasCantidades, sonNumeros } from '@/ui/leerNumero.ts'

interface DialogoRecetaProps {
  readonly producto: Pick<Producto, 'id' | 'name' | 'price'>
  /** Other products with a recipe. */
  readonly copiables: readonly Pick<Producto, 'id' | 'name'>[]
  /**
   * Called after a success and also after a failed attempt, so it does not prove that the recipe
   * was stored.
   */
  readonly onGuardada: () => void
  readonly onCerrar: () => void
}

/** What one unit of a product takes from the stock, and what that leaves of its price. */
export function DialogoReceta({ producto, copiables, onGuardada, onCerrar }: DialogoRecetaProps) {
  const { id, name, price } = producto
  const { datos: data, falla } = useLectura({ clave: ['receta', id], leer: () => leerParaEditar(id) })
  // Null until something is changed, and then the lines as read are shown. A list emptied by hand
  // is [], which still counts as an edit.
  const [editados, setEditados] = useState<readonly Renglon[] | null>(null)
  // Either state disables saving and copying, but only "guardando" marks the form itself as busy.
  const [ocupado, setOcupado] = useState<'guardando' | 'copiando' | null>(null)
  // The lines of a later reading, made after somebody else's change. From then on they replace the
  // first reading as what the edits are compared with and what is sent as read.
  const [releidos, setReleidos] = useState<readonly Renglon[] | null>(null)
  const leidos = releidos ?? data?.renglones
  const renglones = editados ?? leidos
  const { volverAVer, aviso } = useLoVisto(async () => {
    const ahora = (await leerReceta(id)).map(renglonDe)
    // Here leidos is still the earlier reading, which is needed to tell the edits made here from
    // the colleague's. Read 0.4, typed 0.5 and stored still 0.4 gives 0.5; a line untouched here
    // takes the new stored quantity.
    setEditados(listaConCambios(ahora, renglones ?? [], leidos ?? [], datosDeRenglon))
    setReleidos(ahora)
    return CON_LO_DE_LOS_DOS
  })

  async function guardar(): Promise<void> {
    // Without a finished reading there is nothing to send as read, and saving would replace a
    // recipe nobody has seen.
    if (!renglones || !leidos) return
    // A field can hold unfinished text such as ".", so all quantities are checked before anything
    // is sent.
    if (!sonNumeros(...renglones.map(({ quantityInput }) => quantityInput))) {
      avisar.error(revisaLasCantidades())
      return
    }
    setOcupado('guardando')
    try {
      // The lines as read go along so that the backend can refuse when the stored recipe is no
      // longer the same.
      await guardarReceta(id, ingredientesDe(renglones), ingredientesDe(leidos))
      avisar.exito('Receta guardada')
      // On this path ocupado stays "guardando", so no second save can start while the dialog goes
      // away.
      onCerrar()
      onGuardada()
    } catch (causa) {
      // A change by somebody else leads to a new reading and a merge instead of an error. If that
      // reading fails, its error is reported in place of the first; other causes are reported as
      // they came.
      const falla = esCambio(causa) ? await volverAVer().catch((otra: unknown) => otra) : causa
      if (falla) avisar.error('Error', { descripcion: mensajeDeError(falla) })
      setOcupado(null)
      // The list is read again: the recipe may be stored although no answer came.
      onGuardada()
    }
  }

  async function copiarReceta(otro: string): Promise<void> {
    setOcupado('copiando')
    // A failed reading and an empty recipe both end as [], so both give the same notice and leave
    // the lines on screen alone.
    const ingredientes = await leerReceta(otro).catch(() => [])
    setOcupado(null)
    if (ingredientes.length === 0) {
      avisar.error('No se pudo copiar la receta')
      return
    }
    // The copy replaces all lines on screen but stores nothing. The lines as read remain this
    // product's own, so saving still compares with the right recipe.
    setEditados(ingredientes.map(renglonDe))
    avisar.exito('Receta copiada', { descripcion: 'Ajusta las cantidades y guarda.' })
  }

  return (
    <DialogoFormulario
      titulo={`Receta: ${name}`}
      descripcion="Define los ingredientes necesarios para preparar este producto"
      accion={ocupado === 'guardando' ? 'Guardando...' : 'Guardar Receta'}
      ocupado={ocupado === 'guardando'}
      disabled={!renglones || ocupado !== null}
      soloBoton
      onEnviar={guardar}
      onCerrar={onCerrar}
    >
      {aviso}
      {data && renglones ? (
        <>
          <div className="flex gap-2">
            <SelectorBuscable
              aria-label="Copiar receta de otro platillo"
              placeholder="Copiar de…"
              valor={undefined}
              disabled={copiables.length === 0 || ocupado !== null}
              onCambio={(otro) => void copiarReceta(otro)}
              opciones={copiables.map((otro) => ({ valor: otro.id, etiqueta: otro.name }))}
              className="min-w-0 flex-1"
            />
            <Button
              variant="outline"
              disabled={data.insumos.length === 0}
              onClick={() =>
                setEditados([...renglones, { id: nuevoUuid(), ingredient_id: null, quantityInput: '' }])
              }
            >
              <Plus aria-hidden />
              Agregar
            </Button>
          </div>
          {/* As high with one line as with six, so that "Agregar" stays under the finger. */}
          <div className="grid min-h-95 grid-cols-1 grid-rows-[1fr_auto] items-center gap-4">
            {data.insumos.length === 0 ? (
              <EstadoVacio
                icono={PackageOpen}
                titulo="No hay ingredientes registrados. Ve a Inventario para agregar ingredientes."
              />
            ) : renglones.length === 0 ? (
              <EstadoVacio
                icono={BookOpenText}
                titulo="Sin ingredientes en la receta. Agrega ingredientes usando el botón de arriba."
              />
            ) : (
              <>
                <Renglones renglones={renglones} insumos={data.insumos} onCambio={setEditados} />
                <CostoEstimado renglones={renglones} insumos={data.insumos} precio={price} />
              </>
            )}
          </div>
        </>
      ) : (
        <div role="status" aria-label="Cargando la receta" className="grid gap-3">
          {falla && (
            <p className="text-sm text-destructive">No se pudo leer la receta. Se sigue intentando…</p>
          )}
          <Esqueleto className="h-11" />
          <Esqueleto className="h-11" />
          <Esqueleto className="h-11" />
        </div>
      )}
    </DialogoFormulario>
  )
}

async function leerParaEditar(productId: string) {
  // Both readings run at once, and if one fails the whole fails, so the form does not appear with
  // lines but no ingredients to choose from.
  const [receta, insumos] = await Promise.all([leerReceta(productId), leerInsumos(idEmpresaActual() ?? '')])
  return { renglones: receta.map(renglonDe), insumos }
}

function renglonDe({ ingredient_id, quantity }: Ingrediente): Renglon {
  // The id marks the line on screen and is made anew at each reading. The ingredient could not do
  // this, since several lines may have none chosen yet. Number also takes a quantity that arrives
  // as text.
  return { id: nuevoUuid(), ingredient_id, quantityInput: escribirNumero(Number(quantity)) }
}

/**
 * What counts as a change of a line when merging. The id is left out: it differs after each
 * reading, even where the recipe is the same.
 */
const datosDeRenglon = ({ ingredient_id, quantityInput }: Renglon) => [ingredient_id, quantityInput] as const

/** A long recipe scrolls: below its last visible line a new one would join unseen. */
const llevarALaVista = (renglon: HTMLElement | null) => renglon?.scrollIntoView({ block: 'nearest' })

interface RenglonesProps {
  readonly renglones: readonly Renglon[]
  readonly insumos: readonly Insumo[]
  readonly onCambio: (renglones: readonly Renglon[]) => void
}

function Renglones({ renglones, insumos, onCambio }: RenglonesProps) {
  const opciones = insumos.map(({ id, name, unit }) => ({ valor: id, etiqueta: `${name} (${unit})` }))
  // Passes up the whole list with one line replaced, found by its own id, so two lines with the
  // same ingredient are not mixed up.
  const cambiar = (id: string, cambios: Partial<Renglon>) =>
    onCambio(renglones.map((uno) => (uno.id === id ? { ...uno, ...cambios } : uno)))
  // Typed text goes up only if esCantidad accepts it: after "0.5", a second point is dropped and
  // the line keeps 0.5.
  return (
    <ul className="grid max-h-75 self-start grid-cols-[minmax(0,1fr)] content-start gap-2 overflow-y-auto -m-0.5 p-0.5">
      {renglones.map(({ id, ingredient_id, quantityInput }) => {
        // Undefined while no ingredient is chosen, or if the chosen one is not in the list; then
        // the labels fall back to general words and no unit is shown.
        const insumo = insumos.find((uno) => uno.id === ingredient_id)
        const nombre = insumo?.name ?? 'ingrediente'
        // Only a line without an ingredient is scrolled to, as a newly added one is. The ref is
        // the same function at each render, so React calls it when the line appears and not at
        // each keystroke.
        return (
          <li
            key={id}
            ref={ingredient_id === null ? llevarALaVista : undefined}
            className="flex items-center gap-2"
          >
            <SelectorBuscable
              aria-label={insumo ? `${insumo.name} (${insumo.unit})` : 'Selecciona ingrediente'}
              placeholder="Selecciona ingrediente"
              valor={ingredient_id ?? undefined}
              onCambio={(elegido) => cambiar(id, { ingredient_id: elegido })}
              opciones={opciones}
              className="min-w-0 flex-1 text-sm"
            />
            <EntradaCantidad
              aria-label={`Cantidad de ${nombre}`}
              placeholder="Cant."
              valor={quantityInput}
              onCambio={(escrita) => esCantidad(escrita) && cambiar(id, { quantityInput: escrita })}
              className="w-18 shrink-0"
            />
            <span className="w-8 shrink-0 truncate text-sm text-muted-foreground">{insumo?.unit}</span>
            <BotonIcono
              icono={Trash2}
              etiqueta={`Quitar ${nombre}`}
              className="-mx-2 text-muted-foreground"
              onClick={() => onCambio(renglones.filter((uno) => uno.id !== id))}
            />
          </li>
        )
      })}
    </ul>
  )
}

interface CostoEstimadoProps extends Pick<RenglonesProps, 'renglones' | 'insumos'> {
  readonly precio: number
}

function CostoEstimado({ renglones, insumos, precio }: CostoEstimadoProps) {
  // Worked out again at each render, so the cost follows the typing before anything is stored: 0.5
  // kg at 100 with a yield of 0.8 gives 62.50.
  const costo = costoDeReceta(
    ingredientesDe(renglones),
    new Map(insumos.map((insumo) => [insumo.id, insumo])),
  )
  // The margin is a share of the price, so it is left out when the price is zero. A price of 120
  // and a cost of 62.50 leave 47.9 %, rounded to 48.
  return (
    <div className="flex items-center justify-between gap-4 rounded-xl bg-muted px-4 py-3">
      <div className="text-sm">
        <p className="font-medium">Costo estimado</p>
        {precio > 0 && (
          <p className="text-muted-foreground tabular-nums">
            Margen {Math.round(margen(precio, costo))} % sobre {formatearMoneda(precio, 'corto')}
          </p>
        )}
      </div>
      <p className="text-xl font-semibold tabular-nums">{formatearImporte(costo)}</p>
    </div>
  )
}
