/*
 * Shows one assigned checklist as a row, with its state and the buttons that state allows.
 * Evidence and rejection go out through onAbrir as a dialog to open, while approving, starting and
 * completing write at once through the functions of cambiosDeAsignacion. Those writes share one
 * button component that stays busy until its promise resolves. The card keeps no copy of the
 * assignment: what it shows follows from its props, and approval is the one act here that reports
 * back through onCambio.
 */
import { Check, Eye, Play, Repeat, X } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import type { Abierto } from '@/admin/checklists/Abierto.ts'
import {
  aprobarAsignacion,
  completarAsignacion,
  iniciarAsignacion,
} from '@/admin/checklists/asignaciones/cambiosDeAsignacion.ts'
import { ESTADOS_DE_ASIGNACION } from '@/admin/checklists/asignaciones/estadosDeAsignacion.ts'
import { fechaCorta } from '@/admin/checklists/fechas.ts'
import type { Asignacion } from '@/admin/checklists/leerChecklists.ts'
import { PuntoDeArea } from '@/admin/checklists/PuntoDeArea.tsx'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { Button, type ButtonProps } from '@/ui/Button.tsx'
import { ChipEstadoMapeado } from '@/ui/ChipEstado.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaAsignacionProps {
  /**
   * Handed on whole to the writes and dialogs, because a write is conditional on the status that
   * was on screen.
   */
  readonly asignacion: Asignacion
  /**
   * When undefined, the line of details simply leaves the name out.
   */
  readonly responsable: string | undefined
  /** The account of an administrator, who alone sees evidence and decides; null for all others. */
  readonly administrador: string | null
  /**
   * Receives the dialog to show, tagged by `tipo`: here 'evidencia' or 'rechazar', each with this
   * assignment.
   */
  readonly onAbrir: (dialogo: Abierto) => void
  /**
   * Called after an approval that went through, and also when the assignment turned out to have
   * moved on already.
   */
  readonly onCambio: () => void
}

/** A checklist that was given to somebody, with what can be done about it now. */
export function TarjetaAsignacion({
  asignacion,
  responsable,
  administrador,
  onAbrir,
  onCambio,
}: TarjetaAsignacionProps) {
  const { template, status, due_date, due_time, recurring_days, problemas } = asignacion
  // Drives both the administrator's buttons and the narrow layout. With several buttons, the
  // wrapper dissolves below the md width, so the chips stay beside the name and the buttons take a
  // full line of their own.
  const porAprobar = status === 'pending_approval'
  // What is given moves on to its next day. This one rests, and nobody else does it.
  const descansa = recurring_days !== null && status !== 'completed' && due_date < jornadaActual()
  // The buttons follow from status: 'pending' offers Iniciar, 'in_progress' Completar, and
  // 'pending_approval' evidence, approval and rejection, but to an administrator only. An
  // administrator can still open the evidence of a 'completed' one. The remaining states offer
  // nothing, and the empty group then hides itself so that it leaves no gap.
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2.5 px-4 py-3">
      <div className="flex min-w-0 flex-1 items-start gap-3">
        <span className="flex h-6 items-center">
          <PuntoDeArea color={template.area?.color} />
        </span>
        <div className="min-w-0">
          <p className="font-medium wrap-break-word">{template.name}</p>
          <p className="flex flex-wrap gap-x-3 text-sm text-muted-foreground">
            {responsable && <span>{responsable}</span>}
            <span className={status === 'overdue' ? 'text-destructive' : ''}>
              {fechaCorta(due_date)}
              {due_time && ` ${due_time}`}
            </span>
            <span>{template.estimated_duration_minutes} min</span>
          </p>
          {descansa && (
            <p className="text-sm text-pretty text-warning">
              Ya no se asigna: la plantilla está inactiva, o la persona ya no hace checklists en esta
              sucursal.
            </p>
          )}
        </div>
      </div>
      {/* A phone has room for one act below the state, and for several below all of it. */}
      <div
        className={unirClases(
          'flex items-center gap-x-4 gap-y-2.5',
          porAprobar ? 'max-md:contents' : 'max-sm:flex-col max-sm:items-end',
        )}
      >
        <p className="flex flex-wrap justify-end gap-1.5 max-sm:max-w-28">
          {recurring_days?.length ? (
            <Insignia>
              <Repeat aria-hidden />
              Recurrente
            </Insignia>
          ) : null}
          {problemas.length > 0 && (
            <Insignia tono="peligro">{cuantos(problemas.length, 'problema', 'problemas')}</Insignia>
          )}
          <ChipEstadoMapeado estado={status} etiquetas={ESTADOS_DE_ASIGNACION} />
        </p>
        <div
          className={unirClases(
            'flex flex-wrap justify-end gap-2 empty:hidden',
            porAprobar && 'max-md:basis-full max-sm:[&_button]:px-3 max-sm:[&_svg]:hidden',
          )}
        >
          {administrador && (porAprobar || status === 'completed') && (
            <Button variant="outline" onClick={() => onAbrir({ tipo: 'evidencia', asignacion })}>
              <Eye aria-hidden />
              Ver Evidencia
            </Button>
          )}
          {administrador && porAprobar && (
            <>
              <BotonDeCambio
                onClick={async () => {
                  // False means that the write failed for some other reason than a changed state,
                  // so the card stays as it is and can be tried again.
                  if (await aprobarAsignacion(asignacion, administrador)) onCambio()
                }}
              >
                <Check aria-hidden />
                Aprobar
              </BotonDeCambio>
              <Button variant="destructive" onClick={() => onAbrir({ tipo: 'rechazar', asignacion })}>
                <X aria-hidden />
                Rechazar
              </Button>
            </>
          )}
          {status === 'pending' && <BotonIniciar asignacion={asignacion} />}
          {status === 'in_progress' && (
            <BotonDeCambio variant="outline" onClick={() => completarAsignacion(asignacion)}>
              <Check aria-hidden />
              Completar
            </BotonDeCambio>
          )}
        </div>
      </div>
    </div>
  )
}

/**
 * Does not look at the status itself; the card renders it for 'pending' alone, and another caller
 * has to make the same choice.
 */
export function BotonIniciar({ asignacion }: { readonly asignacion: Asignacion }) {
  return (
    <BotonDeCambio variant="outline" onClick={() => iniciarAsignacion(asignacion)}>
      <Play aria-hidden />
      Iniciar
    </BotonDeCambio>
  )
}

interface BotonDeCambioProps extends Pick<ButtonProps, 'variant'> {
  /**
   * Must resolve only when the work has ended, since the button counts as busy until then.
   */
  readonly onClick: () => Promise<void>
  readonly children: ReactNode
}

/**
 * Takes onClick out of the props and passes the rest on, so that the Button gets the wrapped
 * handler and not the bare one.
 */
function BotonDeCambio({ onClick, ...boton }: BotonDeCambioProps) {
  const [ocupado, setOcupado] = useState(false)
  return (
    <Button
      {...boton}
      ocupado={ocupado}
      onClick={async () => {
        // Set before the wait, so that the button shows as busy during the whole request,
        // including any question the handler asks first.
        setOcupado(true)
        await onClick()
        setOcupado(false)
      }}
    />
  )
}
