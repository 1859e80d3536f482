/*
 * Draws one person of the team as a list row: avatar, name, role, ways to reach him, branches and
 * state of access, with buttons when `acciones` is given. It keeps no state and changes nothing
 * itself; each press calls back to the parent, which also says through `cambiandoAcceso` when the
 * access button is busy. `SusSucursales` and `EstadoDeAcceso` below supply the two lines that need
 * some working out.
 */
import { Ban, Pencil, Trash2, UserCheck } from 'lucide-react'
import type { Colaborador } from '@/admin/personal/Colaborador.ts'
import { insigniaRol } from '@/admin/personal/roles.ts'
import { textoUltimoAcceso } from '@/admin/personal/textoUltimoAcceso.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { formatearTelefono } from '@/core/texto/telefono.ts'
import { Avatar } from '@/ui/Avatar.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface FilaColaboradorProps {
  readonly colaborador: Colaborador
  /** What may be done with him; nothing for whoever only looks. */
  readonly acciones?: {
    readonly onEditar: () => void
    /** Left out for one's own account. */
    readonly onAcceso?: () => void
    readonly onEliminar: () => void
    /**
     * While true, the button's own icon is left out and `ocupado` is passed on to it.
     */
    readonly cambiandoAcceso: boolean
  }
}

export function FilaColaborador({ colaborador, acciones }: FilaColaboradorProps) {
  // `acceso` may be undefined: the row then has no line about access, and the button, where
  // offered, reads "Desactivar".
  const { full_name, email, phone, role, acceso } = colaborador
  // `||` rather than `??`, so an empty name falls through to the address as null does.
  const nombre = full_name || email || 'Sin nombre'
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3.5">
      <Avatar
        nombre={full_name}
        correo={email ?? undefined}
        className="self-start bg-secondary text-secondary-foreground"
      />
      <div className="grid min-w-0 flex-1 gap-0.5 text-sm text-muted-foreground">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1 text-base font-medium text-foreground">
          <span className="min-w-0 break-words">{nombre}</span>
          <Insignia>{insigniaRol(role)}</Insignia>
        </p>
        {email && <p className="truncate">{email}</p>}
        {role === 'repartidor' && phone && (
          <p className="truncate tabular-nums">{formatearTelefono(phone)}</p>
        )}
        <SusSucursales colaborador={colaborador} />
        {acceso && <EstadoDeAcceso acceso={acceso} />}
      </div>
      {acciones && (
        <div className="flex flex-wrap items-center gap-1 @max-2xl:w-full @sm:@max-2xl:pl-12">
          <Button variant="outline" onClick={acciones.onEditar} aria-label={`Editar ${nombre}`}>
            <Pencil aria-hidden />
            Editar
          </Button>
          {acciones.onAcceso && (
            <Button
              variant="ghost"
              onClick={acciones.onAcceso}
              ocupado={acciones.cambiandoAcceso}
              aria-label={`${acceso?.desactivado ? 'Reactivar' : 'Desactivar'} ${nombre}`}
              title={
                acceso?.desactivado ? undefined : 'Desactivar: ya no puede entrar, se conserva su historial'
              }
            >
              {!acciones.cambiandoAcceso &&
                (acceso?.desactivado ? <UserCheck aria-hidden /> : <Ban aria-hidden />)}
              {acceso?.desactivado ? 'Reactivar' : 'Desactivar'}
            </Button>
          )}
          <BotonIcono
            icono={Trash2}
            title="Eliminar (solo cuentas sin historial)"
            etiqueta={`Eliminar ${nombre}`}
            onClick={acciones.onEliminar}
            className="@max-2xl:ml-auto"
          />
        </div>
      )}
    </li>
  )
}

/**
 * Says where somebody works, as names joined by dots. With fewer than two branches to tell apart
 * it draws nothing, and somebody without any gets a warning.
 */
function SusSucursales({ colaborador: { sucursales } }: Pick<FilaColaboradorProps, 'colaborador'>) {
  const { branches } = useBranch()
  if (branches.length < 2) return null
  if (sucursales.length === 0) return <p className="text-warning">Sin sucursal</p>
  // The names come in the order of `branches`, not in that of the person's own ids.
  const abiertas = branches.filter(({ id }) => sucursales.includes(id)).map(({ name }) => name)
  // Ids that `branches` doesn't hold have no name here, but still count: with three ids of which
  // two are found, the line reads like "Centro · Norte · Sucursal".
  const cerradas = Array.from({ length: sucursales.length - abiertas.length }, () => 'Sucursal')
  return <p>{[...abiertas, ...cerradas].join(' · ')}</p>
}

/**
 * A deactivated account shows only its badge; when it was last used is worked out for the others
 * alone.
 */
function EstadoDeAcceso({ acceso }: { readonly acceso: NonNullable<Colaborador['acceso']> }) {
  if (acceso.desactivado) {
    return (
      <p>
        <Insignia tono="peligro">Desactivado</Insignia>
      </p>
    )
  }
  // The clock is read at each render, so the text moves on only when the row is drawn again.
  const { texto, inactivo } = textoUltimoAcceso(acceso, Date.now())
  return (
    <p className={unirClases(inactivo && 'text-warning')}>
      {inactivo && <strong>Inactivo · </strong>}
      {texto}
    </p>
  )
}
