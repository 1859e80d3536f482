/*
 * Records how much of each line of a transfer arrived, as a first reception or, with corrige, as a
 * correction of an earlier one. What is typed is kept in llegada under the id of the line, and
 * cantidadLlegada turns it into numbers both for the highlight while typing and for the request.
 * Unreadable amounts stop the sending. After the request onRecibido is called whatever the
 * outcome, but the dialog closes by itself just on success.
 */
import { useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { formatearCantidad, unidadesCaptura } from '@/core/cantidades/unidades.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import {
  cantidadLlegada,
  llegadaCompleta,
  type TraspasoPorRecibir,
  tieneDiferencia,
} from '@/inventory/traspasos/Traspaso.ts'
import { avisar } from '@/ui/avisos.tsx'
import { EntradaCantidad } from '@/ui/CampoCantidad.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'
import { revisaLasCantidades } from '@/ui/leerNumero.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface DialogoRecepcionProps {
  readonly traspaso: Pick<TraspasoPorRecibir, 'id' | 'folio' | 'items'>
  /** Puts right what was said to have arrived. */
  readonly corrige?: boolean
  /** Also after a refusal: the warehouse may have cancelled it. */
  readonly onRecibido: () => void
  readonly onCerrar: () => void
}

/** What arrived of a transfer, weighed or counted by the branch. */
export function DialogoRecepcion({
  traspaso: { id, folio, items },
  corrige = false,
  onRecibido,
  onCerrar,
}: DialogoRecepcionProps) {
  // Taken once, when the dialog mounts, and kept as the base for comparison. If the parent passes
  // renewed items while the dialog is open, a correction is still measured against what the user
  // was first shown.
  const [alAbrir] = useState(() => llegadaCompleta(items))
  // Starts as the same object as alAbrir. Each edit must build a new object, as it does below;
  // changing this one in place would change the base too, and no correction would be noticed.
  const [llegada, setLlegada] = useState(alAbrir)
  const [notas, setNotas] = useState('')

  async function recibirTraspaso(): Promise<void> {
    // A correction says what it changes: somebody else may have put the other lines right.
    const anotados = items.filter((item) => !corrige || llegada[item.id] !== alAbrir[item.id])
    // A first reception sends every line, touched or not. In a correction of lines that opened as
    // 10, 4 and 2, where the 4 became 3, one line goes out, with 3.
    const llegaron = anotados.map((item) => ({
      item_id: item.id,
      cantidad_recibida: cantidadLlegada(item, llegada),
    }))
    // A text that cannot be read shows up as NaN. One such line stops the whole request, as the
    // lines are sent together.
    if (llegaron.some(({ cantidad_recibida }) => Number.isNaN(cantidad_recibida))) {
      return avisar.error(revisaLasCantidades())
    }
    // Spreading false adds nothing, so p_corrige is absent from a first reception instead of being
    // sent as false.
    const { data, error } = await rpcSeguro('traspaso_recibir', {
      p_traspaso: id,
      p_items: llegaron,
      p_notas: notas,
      ...(corrige && { p_corrige: corrige }),
    })
    // Stands before the error check so that the parent can read the transfer again after a refusal
    // as well.
    onRecibido()
    // Leaves the dialog open with the typed amounts and notes still in place.
    if (error) return avisar.error(mensajeDeError(error))
    // This count comes from the answer of the backend, not from the highlighted fields. It has no
    // part in the message after a correction.
    const diferencias = Number(data?.renglones_con_diferencia)
    if (corrige) avisar.exito('Recepción corregida')
    else if (diferencias > 0) avisar.exito(`Recibido con ${diferencias} diferencia(s); quedó registrado.`)
    else avisar.exito('Recibido completo. Ya está en el inventario.')
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo={`${corrige ? 'Corregir lo que llegó del' : 'Recibir'} envío #${folio}`}
      descripcion={
        corrige
          ? 'Cambia también el inventario de la sucursal, salvo lo que ya se contó después, y lo que gastó, salvo en un mes ya cerrado.'
          : 'Pesa o cuenta lo que llegó. Si algo no coincide, corrige la cantidad: la diferencia queda registrada.'
      }
      accion={corrige ? 'Corregir' : 'Confirmar recepción'}
      soloBoton
      onEnviar={recibirTraspaso}
      onCerrar={onCerrar}
    >
      <ul className="divide-y">
        {items.map((item) => {
          const {
            cantidad_enviada,
            ingredient: { name, unit },
          } = item
          // Worked out anew on each render, so the border follows the typing: with 10 sent, typing
          // 8 marks the field before anything is saved.
          const cantidad_recibida = cantidadLlegada(item, llegada)
          return (
            <li key={item.id} className="flex items-center gap-3 py-3 first:pt-0">
              <div className="min-w-0 flex-1 text-sm">
                <p className="font-medium">{name}</p>
                <p className="text-muted-foreground tabular-nums">
                  Enviado: {formatearCantidad(cantidad_enviada, unit)}
                </p>
              </div>
              <EntradaCantidad
                aria-label={`Llegó de ${name}`}
                valor={llegada[item.id] ?? ''}
                onCambio={(escrita) => setLlegada({ ...llegada, [item.id]: escrita })}
                className={unirClases(
                  'w-28',
                  tieneDiferencia({ cantidad_enviada, cantidad_recibida }) &&
                    'border-warning inset-ring inset-ring-warning',
                )}
              />
              <span className="w-8 text-sm text-muted-foreground">{unidadesCaptura(unit)[0].etiqueta}</span>
            </li>
          )
        })}
      </ul>
      <AreaTexto
        aria-label="Notas"
        placeholder="Notas (opcional): qué faltó, si algo llegó dañado…"
        value={notas}
        onChange={(evento) => setNotas(evento.target.value)}
      />
    </DialogoFormulario>
  )
}
