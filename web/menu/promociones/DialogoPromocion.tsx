/*
 * Edits a promotion, or makes a new one, in a form that keeps everything in local state until
 * Guardar is pressed. The plain fields live in forma and the places in editadas; Cuando and
 * Ranuras hold no state and send their changes up. On submit the form is checked, a fixed price
 * goes through confirmarPrecio, and guardarPromocion gets the new values along with those they
 * started from. If the stored promotion changed in the meantime, its places and days are read
 * again and merged with the typed ones, and the dialog stays open for another press.
 */
import { Plus, Trash2, X } from 'lucide-react'
import { useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { CON_LO_DE_LOS_DOS, listaConCambios, mismosDatos } from '@/core/colecciones/cambios.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { comoEnMexico } from '@/core/empresa/empresaActual.ts'
import { SEMANA } from '@/core/fechas/semana.ts'
import { esCambio, useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { confirmarPrecio } from '@/menu/carta/confirmarPrecio.ts'
import type { Categoria } from '@/menu/carta/leerCarta.ts'
import { CANALES } from '@/menu/promociones/canales.ts'
import {
  datosDeRanura,
  esTresPorDos,
  type FormaPromocion,
  type FormaRanura,
  faltaEnPromocion,
  faltaEnRanuras,
  formaDePromocion,
  formaDeRanura,
  llevaYPaga,
  type Promocion,
  registroDeRanura,
  textoDias,
} from '@/menu/promociones/Promocion.ts'
import { guardarPromocion, leerDias, leerRanuras } from '@/menu/promociones/promocionGuardada.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { leerImporte } from '@/ui/importe.ts'
import { Selector } from '@/ui/Selector.tsx'

/**
 * The second label follows the places as they are typed: quantities 2 and 2 read "4x3", and while
 * there are none llevaYPaga answers "3x2".
 */
const tipos = (ranuras: readonly FormaRanura[] = []) =>
  [
    { valor: 'fixed_price', etiqueta: `Precio fijo (ej: 2x${formatearMoneda(comoEnMexico(239), 'corto')})` },
    {
      valor: 'discount_cheapest',
      etiqueta: `${llevaYPaga(ranuras.map(registroDeRanura))} (más barato gratis)`,
    },
  ] as const

/**
 * Stands for a null category_id among the selector's values, which are strings. The selector's
 * onCambio turns it back into null, so it does not get into the form.
 */
const CUALQUIERA = 'cualquiera'

interface DialogoPromocionProps {
  /** Null makes a new one. */
  readonly promocion: Promocion | null
  readonly categorias: readonly Categoria[]
  /**
   * Runs after a good write and also after a failed one, so it does not by itself mean success.
   */
  readonly onGuardada: () => void
  readonly onCerrar: () => void
}

export function DialogoPromocion({ promocion, categorias, onGuardada, onCerrar }: DialogoPromocionProps) {
  // The promotion as this dialog last knew it to be stored. It starts as the prop and moves on
  // when a merge brings newer days, so comparisons must use this and not the prop.
  const [previa, setPrevia] = useState(promocion)
  // Chosen once for the dialog's life. A new promotion that is sent a second time, say after a
  // lost answer, goes out under the same id.
  const [id] = useState(() => promocion?.id ?? nuevoUuid())
  const [forma, setForma] = useState(() => formaDePromocion(promocion))
  // Null means that nobody touched the places, and those that were read are shown. A new promotion
  // has none to read, so it starts with an empty list and the form can be used at once.
  const [editadas, setEditadas] = useState<readonly FormaRanura[] | null>(promocion ? null : [])
  const { datos: guardadas, falla } = useLectura({
    clave: ['ranuras', id],
    // formaDeRanura gives each place a fresh clave on every read, so a clave cannot be used to
    // find the same place in two reads.
    leer: async () => (await leerRanuras(id)).map(formaDeRanura),
    activa: promocion !== null,
  })
  // The places as the last merge read them. Once set, they take over from the query's result as
  // the base for further edits.
  const [releidas, setReleidas] = useState<readonly FormaRanura[] | null>(null)
  // What the edits are measured against: the last merge, else the query, else nothing for a new
  // promotion.
  const leidas = releidas ?? guardadas ?? []
  // Empty-handed until there are edits or a finished read. Until then Guardar is disabled and a
  // skeleton stands where the places go, so that a save cannot go out without knowing them.
  const ranuras = editadas ?? guardadas
  // Brings the form up to what is stored now. guardar starts it through volverAVer when a write
  // met a change, and the text it returns tells the user what they are looking at.
  const { volverAVer, aviso } = useLoVisto(async () => {
    // Both reads have to succeed before any state is set, so a failed one leaves the form as it
    // was.
    const [guardadas, valid_days] = await Promise.all([leerRanuras(id), leerDias(id)])
    const ahora = guardadas.map(formaDeRanura)
    // The arguments are the places stored now, those in the form, and the base that the form
    // started from. datosDeRanura sets category and product apart from the rest and leaves out
    // clave, which differs between reads and would make every place look changed.
    setEditadas(listaConCambios(ahora, editadas ?? leidas, leidas, datosDeRanura))
    setReleidas(ahora)
    // A new promotion has no earlier days to compare with, and days that nobody else changed need
    // no merge: the typed ones stay.
    if (!previa || mismosDatos(valid_days, previa.valid_days)) return CON_LO_DE_LOS_DOS
    // A day is told apart by its own key and carries no further data, hence the null.
    const dias = listaConCambios(valid_days, forma.valid_days, previa.valid_days, (dia) => [dia, null])
    cambiar({ valid_days: dias })
    // Only the days of the base move on. Without this, a second conflict would be merged against
    // days that are no longer the stored ones.
    setPrevia({ ...previa, valid_days: [...valid_days] })
    // On a phone they stand far above the notice.
    return `${CON_LO_DE_LOS_DOS} Días: ${textoDias(dias)}.`
  })
  // Works on the latest state and not on the forma of this render, so that a change made after an
  // await, as in the merge above, does not undo what was typed meanwhile.
  const cambiar = (cambios: Partial<FormaPromocion>) => setForma((actual) => ({ ...actual, ...cambios }))

  async function guardar(): Promise<void> {
    if (!ranuras) return
    // Only the first complaint is shown, with name and price before places. registroDeRanura turns
    // the typed quantities into whole numbers of at least 1, so an emptied Cantidad counts as 1
    // here just as it does in the stored record.
    const falta = faltaEnPromocion(forma) ?? faltaEnRanuras(forma, ranuras.map(registroDeRanura))
    if (falta) {
      avisar.error('Error', { descripcion: falta })
      return
    }
    // A promotion of the type discount_cheapest is recorded with price 0 whatever the field holds,
    // so there is nothing to confirm.
    if (!esTresPorDos(forma)) {
      // The typed price goes along with the stored one, or with null for a new promotion. If the
      // answer is no, the dialog stays open with all that was typed.
      const esSuPrecio = await confirmarPrecio(forma.name, leerImporte(forma.price), previa?.price ?? null)
      if (!esSuPrecio) return
    }
    try {
      // Passes editadas and not ranuras: its null tells places that were left alone from places
      // that were edited. leidas goes along as the base of those edits.
      await guardarPromocion({ id, previa, forma, ranuras: editadas, leidas })
      avisar.exito(promocion ? 'Promoción actualizada' : 'Promoción creada')
      onCerrar()
      onGuardada()
    } catch (causa) {
      // For a conflict the new reading takes over, and if that fails too, its error is caught and
      // shown in place of the conflict. Other failures are shown as they came. In either case
      // onCerrar is not called, so the typed values are kept.
      const falla = esCambio(causa) ? await volverAVer().catch((otra: unknown) => otra) : causa
      if (falla) avisar.error('Error', { descripcion: mensajeDeError(falla) })
      // The list is read again: the promotion may be stored although no answer came.
      onGuardada()
    }
  }

  return (
    <DialogoFormulario
      titulo={promocion ? 'Editar Promoción' : 'Nueva Promoción'}
      ancho="grande"
      accion="Guardar"
      disabled={!ranuras}
      onEnviar={guardar}
      onCerrar={onCerrar}
      className="gap-5"
    >
      <Campo etiqueta="Nombre de la promoción">
        <Entrada
          autoFocus={promocion === null}
          autoComplete="off"
          placeholder="Ej: Martes de 2×1"
          value={forma.name}
          onChange={(evento) => cambiar({ name: evento.target.value })}
        />
      </Campo>
      <Campo etiqueta="Descripción (opcional)">
        <AreaTexto
          rows={2}
          placeholder="Descripción de la promoción..."
          value={forma.description}
          onChange={(evento) => cambiar({ description: evento.target.value })}
          className="min-h-18"
        />
      </Campo>
      <div className="grid gap-5 sm:grid-cols-2">
        <Campo etiqueta="Tipo de promoción">
          <Selector
            valor={forma.promotion_type}
            onCambio={(promotion_type) => cambiar({ promotion_type })}
            opciones={tipos(ranuras)}
          />
        </Campo>
        {esTresPorDos(forma) ? (
          <p className="self-end rounded-lg bg-muted px-3 py-2.5 text-sm text-pretty">
            💡 El precio se calculará automáticamente: suma de productos - el más barato
          </p>
        ) : (
          <Campo etiqueta="Precio de la promoción">
            <EntradaDinero valor={forma.price} onCambio={(price) => cambiar({ price })} />
          </Campo>
        )}
      </div>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is a button, which a label may hold */}
      <label className="flex min-h-11 cursor-pointer items-center justify-between gap-4 text-sm font-medium">
        Promoción activa
        <Interruptor valor={forma.is_active} onCambio={(is_active) => cambiar({ is_active })} />
      </label>
      <fieldset>
        <legend className="text-sm font-medium">Válida para:</legend>
        <div className="flex flex-wrap gap-x-6">
          {CANALES.map(({ campo, etiqueta }) => (
            <Casilla key={campo} valor={forma[campo]} onCambio={(marcada) => cambiar({ [campo]: marcada })}>
              {etiqueta}
            </Casilla>
          ))}
        </div>
      </fieldset>
      <Cuando forma={forma} onCambio={cambiar} />
      {ranuras ? (
        <Ranuras ranuras={ranuras} categorias={categorias} onCambio={setEditadas} />
      ) : (
        <div role="status" aria-label="Cargando los productos incluidos" className="grid gap-2">
          {falla && (
            <p className="text-sm text-destructive">
              No se pudieron leer los productos incluidos. Se sigue intentando…
            </p>
          )}
          <Esqueleto className="h-24 rounded-xl" />
        </div>
      )}
      {/* It comes into sight with the places above it. */}
      {aviso}
    </DialogoFormulario>
  )
}

interface CuandoProps {
  readonly forma: FormaPromocion
  /**
   * Takes just the fields that changed; the parent lays them over the rest of the form.
   */
  readonly onCambio: (cambios: Partial<FormaPromocion>) => void
}

/**
 * Draws the days and hours from forma alone, so a press shows only once the parent has passed the
 * new form down. No days and empty hours are valid values and mean that there is no such limit.
 */
function Cuando({ forma, onCambio }: CuandoProps) {
  const { valid_days: dias, valid_from_time: desde, valid_until_time: hasta } = forma
  return (
    <>
      <fieldset>
        <legend className="mb-2 text-sm font-medium">Días válidos:</legend>
        <div className="flex flex-wrap gap-2">
          {SEMANA.map(({ clave, nombre }) => {
            // A press takes the day out or appends it, so valid_days keeps the order of the
            // presses: sabado and then lunes gives "Sábado, Lunes" in textoDias.
            const elegido = dias.includes(clave)
            return (
              <Button
                key={clave}
                variant={elegido ? 'default' : 'outline'}
                aria-pressed={elegido}
                className="px-3"
                onClick={() =>
                  onCambio({
                    valid_days: elegido ? dias.filter((dia) => dia !== clave) : [...dias, clave],
                  })
                }
              >
                {nombre}
              </Button>
            )
          })}
        </div>
        <p className="mt-2 text-sm text-muted-foreground">
          Si no seleccionas ningún día, la promoción estará disponible todos los días
        </p>
      </fieldset>
      <fieldset>
        <legend className="mb-2 text-sm font-medium">Horario válido (opcional):</legend>
        <div className="flex items-end gap-2">
          <Campo etiqueta="Desde" className="flex-1 sm:max-w-40">
            <Entrada
              type="time"
              value={desde}
              onChange={(evento) => onCambio({ valid_from_time: evento.target.value })}
            />
          </Campo>
          <Campo etiqueta="Hasta" className="flex-1 sm:max-w-40">
            <Entrada
              type="time"
              value={hasta}
              onChange={(evento) => onCambio({ valid_until_time: evento.target.value })}
            />
          </Campo>
          {(desde || hasta) && (
            <BotonIcono
              icono={X}
              etiqueta="Quitar horario"
              onClick={() => onCambio({ valid_from_time: '', valid_until_time: '' })}
            />
          )}
        </div>
        <p className="mt-2 text-sm text-muted-foreground">
          Si no defines horario, la promoción estará disponible todo el día
        </p>
      </fieldset>
    </>
  )
}

interface RanurasProps {
  readonly ranuras: readonly FormaRanura[]
  readonly categorias: readonly Categoria[]
  /**
   * Takes the whole new list and not a single change. The first call is what turns the dialog's
   * editadas from null into a list.
   */
  readonly onCambio: (ranuras: readonly FormaRanura[]) => void
}

/** The places that the buyer fills, in the order in which the seller is asked for them. */
function Ranuras({ ranuras, categorias, onCambio }: RanurasProps) {
  // Finds the place by clave, which exists only in the form, so two places with equal contents can
  // still be edited apart. Their order stays. cantidad remains text while it is typed, which lets
  // the field be empty for a moment.
  const cambiar = (clave: string, cambios: Partial<FormaRanura>) =>
    onCambio(ranuras.map((una) => (una.clave === clave ? { ...una, ...cambios } : una)))
  // Starts on the first category, or on any when the menu has none. Going through formaDeRanura
  // gives the place its own clave and turns the quantity 1 into text, as the input needs it.
  const nueva = () =>
    formaDeRanura({
      category_id: categorias[0]?.id ?? null,
      product_id: null,
      quantity: 1,
      item_label: '',
      must_be_participant: false,
    })
  return (
    <fieldset className="min-w-0">
      <legend className="sr-only">Productos incluidos</legend>
      <div className="flex items-center justify-between gap-3">
        <span aria-hidden className="text-sm font-medium">
          Productos incluidos
        </span>
        <Button variant="outline" onClick={() => onCambio([...ranuras, nueva()])}>
          <Plus aria-hidden />
          Agregar
        </Button>
      </div>
      {ranuras.length === 0 ? (
        <p className="py-6 text-center text-sm text-muted-foreground">
          Agrega productos que incluye esta promoción
        </p>
      ) : (
        <ul className="mt-3 grid gap-3">
          {ranuras.map((ranura) => (
            <li
              key={ranura.clave}
              className="grid grid-cols-[1fr_5rem] items-end gap-3 rounded-xl border p-3 md:grid-cols-[1fr_5rem_1fr_auto_auto]"
            >
              <Campo etiqueta="Etiqueta">
                <Entrada
                  autoComplete="off"
                  placeholder="Ej: Rollo"
                  value={ranura.item_label}
                  onChange={(evento) => cambiar(ranura.clave, { item_label: evento.target.value })}
                />
              </Campo>
              <Campo etiqueta="Cantidad">
                <Entrada
                  type="number"
                  min={1}
                  step={1}
                  inputMode="numeric"
                  value={ranura.cantidad}
                  onFocus={(evento) => evento.target.select()}
                  onChange={(evento) => cambiar(ranura.clave, { cantidad: evento.target.value })}
                />
              </Campo>
              <Campo etiqueta="Categoría" className="max-md:col-span-2">
                <Selector
                  valor={ranura.category_id ?? CUALQUIERA}
                  onCambio={(elegida) =>
                    cambiar(ranura.clave, { category_id: elegida === CUALQUIERA ? null : elegida })
                  }
                  opciones={[
                    { valor: CUALQUIERA, etiqueta: 'Cualquiera' },
                    ...categorias.map(({ id, name }) => ({ valor: id, etiqueta: name })),
                  ]}
                />
              </Campo>
              <Casilla
                valor={ranura.must_be_participant}
                onCambio={(marcada) => cambiar(ranura.clave, { must_be_participant: marcada })}
              >
                Participante
              </Casilla>
              <BotonIcono
                icono={Trash2}
                etiqueta={`Quitar ${ranura.item_label || 'producto'}`}
                className="justify-self-end text-muted-foreground"
                onClick={() => onCambio(ranuras.filter(({ clave }) => clave !== ranura.clave))}
              />
            </li>
          ))}
        </ul>
      )}
    </fieldset>
  )
}
