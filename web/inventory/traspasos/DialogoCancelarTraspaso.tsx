/*
 * Confirms the cancelling of one transfer and sends it with the typed reason through
 * traspaso_cancelar. Once the answer or the error is in, the dialog closes and onCancelado is
 * called in either case, and a notice tells how it ended. Another try therefore means opening the
 * dialog again.
 */
import { useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { Traspaso } from '@/inventory/traspasos/Traspaso.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface DialogoCancelarTraspasoProps {
  readonly traspaso: Pick<Traspaso, 'id' | 'folio'>
  /**
   * Not a sign of success: it is called after an error as well.
   */
  readonly onCancelado: () => void
  readonly onCerrar: () => void
}

/** Asks for the reason, which may be left out. */
export function DialogoCancelarTraspaso({
  traspaso: { id, folio },
  onCancelado,
  onCerrar,
}: DialogoCancelarTraspasoProps) {
  // Not checked before sending; when nothing is typed the empty text goes along as the reason.
  const [motivo, setMotivo] = useState('')

  async function cancelarTraspaso(): Promise<void> {
    const { error } = await rpcSeguro('traspaso_cancelar', { p_traspaso: id, p_motivo: motivo })
    onCerrar()
    // Refused or not answered, the list tells how it stands.
    onCancelado()
    if (error) avisar.error(mensajeDeError(error))
    else avisar.exito('Envío cancelado')
  }

  return (
    <DialogoFormulario
      ancho="chico"
      titulo={`¿Cancelar el envío #${folio}?`}
      descripcion="Lo enviado regresa a bodega."
      accion="Cancelar envío"
      regreso="Volver"
      destructiva
      onEnviar={cancelarTraspaso}
      onCerrar={onCerrar}
    >
      <Campo etiqueta="Motivo">
        <Entrada autoFocus value={motivo} onChange={(evento) => setMotivo(evento.target.value)} />
      </Campo>
    </DialogoFormulario>
  )
}
