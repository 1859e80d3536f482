/*
 * Shows one repair ticket in a dialog, with its log and a button for each move that its present
 * status allows. The status on view is a local copy taken from the listed ticket, and a change is
 * sent with that copy as its condition, so that two people cannot overwrite each other unawares.
 * After a change come an entry for the log, a fresh reading of the log and the notice to the
 * parent, in that order. Comments have their own form at the foot of the dialog and refresh only
 * the log.
 */
import { Send } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { fechaYHora } from '@/admin/checklists/fechas.ts'
import type { Checklists, Ticket } from '@/admin/checklists/leerChecklists.ts'
import { cambiosDeTicket } from '@/admin/tickets/cambiosDeTicket.ts'
import { ESTADOS_DE_TICKET, PRIORIDADES } from '@/admin/tickets/estadosDeTicket.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import { fijarEnFila } from '@/core/backend/filas.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { haceCuanto } from '@/core/fechas/haceCuanto.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { ChipEstadoMapeado } from '@/ui/ChipEstado.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface DetalleTicketProps {
  /** As it was listed when somebody opened it. */
  readonly ticket: Ticket
  readonly nombres: Checklists['nombres']
  readonly usuario: string
  readonly esAdmin: boolean
  /**
   * Called after a change of status but not after a comment; the dialog stays open either way.
   */
  readonly onCambio: () => void
  readonly onCerrar: () => void
}

/**
 * Entries with the same `created_at` are put in order by `id`, so that two readings list them
 * alike.
 */
const leerBitacora = (ticket: string) =>
  traerTodo(() =>
    clienteBackend
      .from('repair_ticket_updates')
      .select('id, user_id, message, created_at')
      .eq('ticket_id', ticket)
      .order('created_at')
      .order('id'),
  )

/**
 * Gives undefined both when the row is not found and when the reading fails, since only `data` is
 * looked at. `cambiar` then knows no newer status and shows the original error.
 */
async function leerEstado(ticket: string): Promise<Ticket['status'] | undefined> {
  const { data } = await clienteBackend
    .from('repair_tickets')
    .select('status')
    .eq('id', ticket)
    .abortSignal(limiteDeEspera())
    .maybeSingle()
  return data?.status
}

/** A repair with its log; here it is moved on. */
export function DetalleTicket({ ticket, nombres, usuario, esAdmin, onCambio, onCerrar }: DetalleTicketProps) {
  const { id, branch_id, area } = ticket
  // The prop stays as it was listed, so the chip, the buttons and the condition of the next change
  // all go by this copy. It takes the prop's value only when the dialog is mounted.
  const [estado, setEstado] = useState(ticket.status)
  // The status being asked for, or null when nothing is under way. It marks one button as busy and
  // disables the others too, so that a second change cannot start from a status about to be
  // replaced.
  const [cambiando, setCambiando] = useState<Ticket['status'] | null>(null)
  const { datos: bitacora, cargar } = useLectura({ clave: ['ticket', id], leer: () => leerBitacora(id) })

  async function cambiar(nuevo: Ticket['status']): Promise<void> {
    setCambiando(nuevo)
    // Spreading `false` adds nothing: for 'in_progress' only `status` is written, while 'resolved'
    // also records when and by whom.
    const cambios = {
      status: nuevo,
      ...(nuevo === 'resolved' && { resolved_at: momentoServidor(), resolved_by: usuario }),
    }
    // The status on view goes along as a condition. If a colleague has moved the ticket from
    // 'open' to 'in_progress' meanwhile, an 'escalated' sent from 'open' finds no row and comes
    // back as SIN_FILA.
    const error = await fijarEnFila('repair_tickets', id, cambios, { status: estado })
    // False unless the error was SIN_FILA; otherwise the status that the row has now, or undefined
    // if that could not be read. When it equals `nuevo`, the error is passed over and the steps
    // for success follow.
    const yaCambio = error?.code === SIN_FILA && (await leerEstado(id))
    // It may be as wanted already: the browser has sent the same twice, or a colleague has pressed it too.
    if (error && yaCambio !== nuevo) {
      // Takes over the real status, so that the buttons offer what is possible from there and the
      // next attempt carries a condition that can hold.
      if (yaCambio) setEstado(yaCambio)
      setCambiando(null)
      return avisar.error('No se pudo cambiar el estado', {
        descripcion: yaCambio ? 'Ya cambió de estado.' : mensajeDeError(error),
      })
    }
    // `estado` is still the former status here, as this call keeps the value it began with. An
    // entry for 'open' to 'in_progress' thus has both ends right.
    await clienteBackend
      .from('repair_ticket_updates')
      .insert({
        id: nuevoUuid(),
        ticket_id: id,
        user_id: usuario,
        message: `Estado cambiado a: ${ESTADOS_DE_TICKET[nuevo].etiqueta}`,
        old_status: estado,
        new_status: nuevo,
        branch_id,
      })
      .abortSignal(limiteDeEspera())
    setCambiando(null)
    avisar.exito('Estado actualizado')
    setEstado(nuevo)
    // Read only once the insert has been awaited; any earlier, the new entry could be absent from
    // the list.
    void cargar()
    onCambio()
  }

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo={`#${ticket.ticket_number} ${ticket.title}`}
      pie={<Comentario ticket={ticket} usuario={usuario} onAgregado={() => void cargar()} />}
    >
      <div className="grid grid-cols-[minmax(0,1fr)] gap-5 text-sm">
        <p className="flex flex-wrap gap-1.5">
          <ChipEstadoMapeado estado={ticket.priority} etiquetas={PRIORIDADES} />
          <ChipEstadoMapeado estado={estado} etiquetas={ESTADOS_DE_TICKET} />
          {area && <Insignia>{area.name}</Insignia>}
        </p>
        <section>
          <h3 className="font-medium">Descripción</h3>
          <p className="mt-1 wrap-break-word whitespace-pre-line">{ticket.description}</p>
        </section>
        <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
          <Dato nombre="Creado por">{nombres.get(ticket.created_by)}</Dato>
          <Dato nombre="Asignado a">{nombres.get(ticket.assigned_to ?? '') || 'Sin asignar'}</Dato>
          <Dato nombre="Creado">{fechaYHora(ticket.created_at)}</Dato>
          <Dato nombre="Fecha límite">{ticket.due_date ? fechaYHora(ticket.due_date) : 'No definida'}</Dato>
        </dl>
        <div className="flex flex-wrap gap-2 empty:hidden">
          {cambiosDeTicket(estado, esAdmin).map(({ a, accion }) => (
            <Button
              key={a}
              variant={a === 'escalated' ? 'destructive' : 'default'}
              ocupado={cambiando === a}
              disabled={cambiando !== null}
              onClick={() => void cambiar(a)}
            >
              {accion}
            </Button>
          ))}
        </div>
        <section>
          <h3 className="font-medium">Actualizaciones</h3>
          {bitacora?.length === 0 && <p className="mt-1 text-muted-foreground">Sin actualizaciones</p>}
          <ul className="mt-2 grid gap-3">
            {bitacora?.map(({ id: entrada, user_id, message, created_at }) => (
              <li key={entrada} className="border-l-2 pl-3">
                <p className="text-muted-foreground">
                  <span className="font-medium text-foreground">{nombres.get(user_id)}</span>{' '}
                  {haceCuanto(created_at)}
                </p>
                <p className="wrap-break-word whitespace-pre-line">{message}</p>
              </li>
            ))}
          </ul>
        </section>
      </div>
    </Dialogo>
  )
}

function Dato({ nombre, children }: { readonly nombre: string; readonly children: ReactNode }) {
  return (
    <div>
      <dt className="text-muted-foreground">{nombre}</dt>
      <dd className="wrap-break-word">{children}</dd>
    </div>
  )
}

interface ComentarioProps {
  readonly ticket: Ticket
  readonly usuario: string
  readonly onAgregado: () => void
}

function Comentario({ ticket, usuario, onAgregado }: ComentarioProps) {
  const [texto, setTexto] = useState('')
  const agregar = useAltaUnica()

  const [enviando, comentar] = useTarea(async () => {
    // Blank text is dropped without a message. The trimming is only for this check: what is sent
    // keeps its spaces and line breaks.
    if (!texto.trim()) return
    const fila = { ticket_id: ticket.id, user_id: usuario, message: texto, branch_id: ticket.branch_id }
    // The row serves as both arguments because nothing in it depends on the clock; compare the new
    // ticket's form, where the two differ.
    const error = await agregar('repair_ticket_updates', fila, fila)
    if (error) {
      return avisar.error('Error al agregar comentario', { descripcion: mensajeDeError(error) })
    }
    // Cleared only after success, so a comment that failed is still in the field to be sent again.
    setTexto('')
    onAgregado()
  })

  return (
    <form
      className="flex w-full gap-2"
      onSubmit={(evento) => {
        evento.preventDefault()
        // Enter in the field submits as well as the button does, so the check for a sending under
        // way belongs here.
        if (!enviando) void comentar()
      }}
    >
      <Entrada
        aria-label="Comentario"
        placeholder="Agregar comentario..."
        maxLength={2000}
        value={texto}
        onChange={({ target }) => setTexto(target.value)}
      />
      <BotonIcono
        icono={Send}
        variant="default"
        type="submit"
        etiqueta="Enviar comentario"
        ocupado={enviando}
      />
    </form>
  )
}
