import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'

interface DialogoNotasTicketProps {
  readonly notas: string
  readonly onCambio: (notas: string) => void
  readonly onCerrar: () => void
}

/** What the kitchen should know about the whole order. It is kept as it is typed. */
export function DialogoNotasTicket({ notas, onCambio, onCerrar }: DialogoNotasTicketProps) {
  return (
    <DialogoFormulario titulo="Notas del Ticket" accion="Guardar" onEnviar={onCerrar} onCerrar={onCerrar}>
      <AreaTexto
        autoFocus
        rows={4}
        className="min-h-30"
        aria-label="Notas del Ticket"
        placeholder="Agregar notas especiales para la cocina..."
        value={notas}
        onChange={(evento) => onCambio(evento.target.value)}
      />
    </DialogoFormulario>
  )
}
