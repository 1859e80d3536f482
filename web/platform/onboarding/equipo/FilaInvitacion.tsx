/*
 * Draws one person of the team list as a set of fields, with what follows from the last try to add
 * them. It holds no values itself: each edit goes up through onCambiar as a partial change, and
 * the parent returns the new persona. The estado decides the rest: "ok" locks the access fields
 * and shows the children, "error" shows the message and leaves the fields open for another try.
 */
import { CircleAlert, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { type Invitacion, ROLES_INVITACION } from '@/platform/onboarding/equipo/Invitacion.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface FilaInvitacionProps {
  /** Its place in the list, from 1. */
  readonly numero: number
  readonly persona: Invitacion
  /** Whether a missing name or address is shown. */
  readonly falta: boolean
  /**
   * Works as autoFocus, which acts only when a row is mounted. The parent can therefore pass the
   * same value to all rows, and just the new one takes the focus.
   */
  readonly recienPedida: boolean
  /**
   * Receives only the field that changed, such as the role alone; the parent merges it into the
   * person.
   */
  readonly onCambiar: (cambio: Partial<Invitacion>) => void
  /** Left out where the row has to stay. */
  readonly onQuitar?: (() => void) | undefined
  /** What follows once the person was added. */
  readonly children: ReactNode
}

/** Of somebody who was added the fields stay legible: his address and password may have to be written down. */
const FIJO = 'disabled:bg-muted disabled:opacity-100'

/**
 * Name and address are not marked as required, because a wholly blank row is allowed and simply
 * not sent. The password is required with at least 8 characters, which the browser checks on
 * submit.
 */
export function FilaInvitacion({
  numero,
  persona,
  falta,
  recienPedida,
  onCambiar,
  onQuitar,
  children,
}: FilaInvitacionProps) {
  const { full_name, email, telefono, password, role, estado, error } = persona
  const { company } = useTenant()
  // Locks name, address, role and password, which must stay as they were sent. The phone remains
  // open, as it only serves to share the access, and conResultado keeps what was typed there.
  const agregada = estado === 'ok'
  // Undefined instead of false leaves the attribute out. Both name and address are marked, though
  // only one of them is missing.
  const mal = falta || undefined
  // Tells equal fields of different rows apart for screen readers: on row 2 they get "Nombre de la
  // persona 2", while the eye sees just "Nombre". The note is likewise for them alone.
  const etiqueta = (que: string, nota = '') => (
    <>
      {que}
      <span className="sr-only">
        {' '}
        de la persona {numero}
        {nota}
      </span>
    </>
  )
  return (
    <li className="relative grid grid-cols-[minmax(0,3fr)_minmax(0,2fr)] gap-4 rounded-xl border bg-card p-4 max-sm:gap-x-3 sm:grid-cols-2">
      <Campo etiqueta={etiqueta('Nombre')} className="max-sm:col-span-2">
        <Entrada
          autoComplete="off"
          autoFocus={recienPedida}
          aria-invalid={mal}
          disabled={agregada}
          className={FIJO}
          value={full_name}
          onChange={({ target }) => onCambiar({ full_name: target.value })}
        />
      </Campo>
      <Campo etiqueta={etiqueta('Correo')} className="max-sm:col-span-2">
        <Entrada
          type="email"
          autoComplete="off"
          autoCapitalize="none"
          placeholder="ana@ejemplo.com"
          aria-invalid={mal}
          disabled={agregada}
          className={FIJO}
          value={email}
          onChange={({ target }) => onCambiar({ email: target.value })}
        />
      </Campo>
      <Campo etiqueta={etiqueta('Rol')}>
        <Selector
          valor={role}
          onCambio={(elegido) => onCambiar({ role: elegido })}
          opciones={ROLES_INVITACION}
          disabled={agregada}
          className={FIJO}
        />
      </Campo>
      <Campo etiqueta={etiqueta('Contraseña')}>
        <Entrada
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          required
          minLength={8}
          disabled={agregada}
          className={`font-mono ${FIJO}`}
          value={password}
          onChange={({ target }) => onCambiar({ password: target.value })}
        />
      </Campo>
      <Campo
        etiqueta={etiqueta('WhatsApp', ' (opcional)')}
        ayuda={company?.country !== 'MX' && 'Con el código del país.'}
        className="col-span-2"
      >
        <Entrada
          type="tel"
          autoComplete="off"
          placeholder="WhatsApp (opcional, para mandarle su acceso)"
          value={telefono}
          onChange={({ target }) => onCambiar({ telefono: target.value })}
        />
      </Campo>
      {onQuitar && (
        <BotonIcono
          icono={X}
          etiqueta={`Quitar a la persona ${numero}`}
          className="absolute top-0.5 right-0.5 text-muted-foreground"
          onClick={onQuitar}
        />
      )}
      {agregada && <div className="border-t pt-4 col-span-2">{children}</div>}
      {estado === 'error' && (
        <p role="alert" className="flex gap-1.5 text-sm text-destructive col-span-2">
          <CircleAlert className="mt-0.5 size-4 shrink-0" aria-hidden />
          {error}
        </p>
      )}
    </li>
  )
}
