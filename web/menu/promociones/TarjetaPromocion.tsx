/*
 * Draws one promotion as a card, with controls to edit, delete and switch it. It holds no state:
 * the wording comes from the helpers in Promocion.ts, and presses go to the caller's callbacks.
 * While ocupada is true, all the controls are disabled. A promotion that nobody would be offered
 * carries a warning with the reason.
 */
import { CalendarDays, Clock, Pencil, Tag, Trash2, TriangleAlert } from 'lucide-react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { CANALES } from '@/menu/promociones/canales.ts'
import {
  esTresPorDos,
  faltaParaOfrecer,
  llevaYPaga,
  type Promocion,
  textoDias,
  textoHorario,
} from '@/menu/promociones/Promocion.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaPromocionProps {
  /**
   * Must come with its ranuras and participantes, since the warning and the "3x2" text are worked
   * out from them.
   */
  readonly promocion: Promocion
  /** Something that was pressed here still runs. */
  readonly ocupada: boolean
  readonly onEditar: () => void
  readonly onEliminar: () => void
  /**
   * Gets the state that is wished for. The switch follows is_active, so it moves only when a new
   * promocion comes in.
   */
  readonly onActivar: (activa: boolean) => void
}

export function TarjetaPromocion({
  promocion,
  ocupada,
  onEditar,
  onEliminar,
  onActivar,
}: TarjetaPromocionProps) {
  // price is not shown for a discount_cheapest promotion, which is stored with 0. The card writes
  // the sum of the quantities instead: a single place of 3 reads "3x2".
  const { name, description, price, is_active, ranuras } = promocion
  // Null when neither hour is set, and the line with the clock is then left out. With only a start
  // at 13:00:00 it reads "13:00 - ".
  const horario = textoHorario(promocion)
  // Worked out whether or not the promotion is on, so the reason can be seen before switching it
  // on. Only the first one found is given: channels come before participants, and those before
  // quantities.
  const falta = faltaParaOfrecer(promocion)
  // The fading of a promotion that is off covers the upper part only. The switch lies outside it
  // and keeps its full strength, as it is the way to turn the promotion on again.
  return (
    <Tarjeta className="flex flex-col p-0">
      <div className={unirClases('grid flex-1 content-start gap-3 p-5', !is_active && 'opacity-60')}>
        <div className="flex items-start gap-2.5">
          <Tag aria-hidden className="mt-0.5 size-5 shrink-0 text-enfasis" strokeWidth={1.75} />
          <h2 className="min-w-0 flex-1 font-semibold break-words">{name}</h2>
          <div className="-mt-2.5 -mr-3 flex">
            <BotonIcono icono={Pencil} etiqueta={`Editar ${name}`} disabled={ocupada} onClick={onEditar} />
            <BotonIcono
              icono={Trash2}
              etiqueta={`Eliminar ${name}`}
              disabled={ocupada}
              onClick={onEliminar}
            />
          </div>
        </div>
        {description && <p className="text-sm text-pretty text-muted-foreground">{description}</p>}
        <p className="flex items-center gap-2 text-lg font-semibold tabular-nums">
          {esTresPorDos(promocion) ? (
            <>
              {llevaYPaga(ranuras)} (más barato gratis)
              <Insignia tono="exito">{llevaYPaga(ranuras)}</Insignia>
            </>
          ) : (
            formatearImporte(price)
          )}
        </p>
        <div className="flex flex-wrap gap-1.5">
          {CANALES.filter(({ campo }) => promocion[campo]).map(({ campo, etiqueta, icono: Icono }) => (
            <Insignia key={campo}>
              <Icono aria-hidden />
              {etiqueta}
            </Insignia>
          ))}
        </div>
        <div className="grid gap-1 text-sm text-muted-foreground">
          <p className="flex gap-2">
            <CalendarDays aria-hidden className="mt-0.5 size-4 shrink-0" />
            {textoDias(promocion.valid_days)}
          </p>
          {horario && (
            <p className="flex gap-2 tabular-nums">
              <Clock aria-hidden className="mt-0.5 size-4 shrink-0" />
              {horario}
            </p>
          )}
        </div>
        {falta && (
          <p className="flex gap-2 text-sm text-pretty text-destructive">
            <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
            <span>No se ofrece a nadie. {falta}</span>
          </p>
        )}
        {ranuras.length > 0 && (
          <div className="text-sm">
            <p className="font-medium">Incluye:</p>
            <ul className="mt-1 grid gap-1">
              {ranuras.map(({ id, quantity, item_label, must_be_participant }) => (
                <li key={id} className="flex flex-wrap items-center gap-2">
                  {quantity}x {item_label}
                  {must_be_participant && <Insignia tono="info">Participante</Insignia>}
                </li>
              ))}
            </ul>
          </div>
        )}
      </div>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is a button, which a label may hold */}
      <label className="flex min-h-14 cursor-pointer items-center justify-between border-t px-5 text-sm font-medium">
        Activa
        <Interruptor
          valor={is_active}
          disabled={ocupada}
          aria-label={`${name} activa`}
          onCambio={onActivar}
        />
      </label>
    </Tarjeta>
  )
}
