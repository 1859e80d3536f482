/*
 * Draws the team as a list, narrowed by branch chips when there is more than one branch, and
 * carries out two changes on a person: switching access off or on, and deleting the account. Both
 * hand their backend call to `trasVerLoQueDeja`, which gives back the reply or nothing, and both
 * wait a while for `onCambio` to read the team again. Editing goes up to the parent through
 * `onEditar`. The rows get their actions only when the role is `admin`; anybody else sees the same
 * list without buttons.
 */
import { Users } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import type { Colaborador } from '@/admin/personal/Colaborador.ts'
import { FilaColaborador } from '@/admin/personal/FilaColaborador.tsx'
import { trasVerLoQueDeja } from '@/admin/personal/trasVerLoQueDeja.ts'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { siLlega } from '@/core/conexion/limiteDeEspera.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Fichas } from '@/ui/Fichas.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface EquipoProps {
  /**
   * Undefined shows the skeleton, an empty array the invitation to create the first user.
   */
  readonly colaboradores: readonly Colaborador[] | undefined
  readonly onEditar: (colaborador: Colaborador) => void
  /** Gives back when the team has been read again. */
  readonly onCambio: () => Promise<{ readonly data?: readonly Colaborador[] | undefined }>
}

/**
 * Shares the string state `filtro` with the branch ids, so it must not equal one of them.
 */
const TODAS = 'todas'

/** Everybody who works here. The admin alone changes them. */
export function Equipo({ colaboradores, onEditar, onCambio }: EquipoProps) {
  const { user, role } = useAuth()
  const { branches } = useBranch()
  const [filtro, setFiltro] = useState(TODAS)
  // Id of the person whose access is being switched, null when nobody's is. As it holds one id,
  // one row at most shows its button as busy.
  const [cambiando, setCambiando] = useState<string | null>(null)
  const navigate = useNavigate()

  // The hooks stand above this early return because React needs them called in the same order at
  // each render.
  if (!colaboradores) return <EsqueletoLista />
  if (colaboradores.length === 0) {
    return (
      <Tarjeta>
        <EstadoVacio icono={Users} titulo="No hay usuarios" texto="Crea el primer usuario para comenzar" />
      </Tarjeta>
    )
  }

  async function cambiarAcceso({ id, full_name, email, acceso }: Colaborador): Promise<void> {
    // The state to be sent, not the present one: `desactivado: true` gives `activo: true` and so a
    // reactivation, while false or a missing `acceso` gives `activo: false`.
    const activo = acceso?.desactivado === true
    const nombre = full_name || email
    // Set before the call, so the button stays busy from the press until the team has been read
    // again or the wait for it ends.
    setCambiando(id)
    const hecho = await trasVerLoQueDeja({
      nombre,
      titulo: `¿Desactivar a ${nombre}?`,
      accion: 'Desactivar',
      hacer: (visto) => invocarFuncion('update-user', { user_id: id, activo, visto }),
      rechazoDe: ({ fallo }) => fallo?.rechazo,
      ir: navigate,
    })
    // Without a result there is no reply to report and nothing to read again; the button just has
    // to be freed.
    if (!hecho) return setCambiando(null)
    const { fallo } = hecho.respuesta
    // The order of the cases matters: a failure comes first, then a reactivation, and what he left
    // behind is looked at only after a deactivation that went through.
    if (fallo) avisar.error('Error', { descripcion: fallo.mensaje ?? 'No se pudo cambiar' })
    else if (activo) avisar.exito(`${nombre} reactivado`, { descripcion: 'Ya puede entrar otra vez.' })
    else if (hecho.deja.includes('caja')) {
      avisar.alerta(`${nombre} desactivado: dejó su caja abierta`, {
        descripcion: 'Cuenta el efectivo y ciérrala en el historial de caja.',
        accion: { texto: 'Ver cajas', alPulsar: () => navigate('/pos/reportes?tab=caja') },
      })
    } else {
      avisar.exito(`${nombre} desactivado`, {
        descripcion: 'Ya no puede entrar. Su historial se conserva.',
      })
    }
    // The reading goes on until it succeeds; the button is there again before.
    await siLlega(onCambio())
    setCambiando(null)
  }

  async function eliminar({ id, full_name, email }: Colaborador): Promise<void> {
    // This question comes before `trasVerLoQueDeja`, so a no ends it with nothing sent.
    const seguro = await confirmar({
      titulo: '¿Eliminar usuario?',
      texto: `Se eliminará permanentemente a ${full_name || email} del sistema. Solo se puede si no tiene historial (pedidos, nómina, entregas, caja o asistencia); si lo tiene, usa Desactivar.`,
      accion: 'Eliminar',
      destructiva: true,
    })
    if (!seguro) return
    const hecho = await trasVerLoQueDeja({
      nombre: full_name || email,
      titulo: `¿Eliminar a ${full_name || email}?`,
      accion: 'Eliminar',
      hacer: (visto) => invocarFuncion('delete-user', { user_id: id, visto }),
      rechazoDe: ({ fallo }) => fallo?.rechazo,
      ir: navigate,
    })
    if (!hecho) return
    const { fallo } = hecho.respuesta
    // Refused also because he is gone: the browser sends the same twice when the answer gets lost.
    const equipo = (await siLlega(onCambio()))?.data
    // A refusal counts as an error unless the new list proves that he is gone. Deleting `c` with a
    // failure and a list of `a` and `b` is reported as done; a list that still has `c`, or none in
    // time, makes `!equipo?.every(...)` true and shows the error.
    if (fallo && !equipo?.every((colaborador) => colaborador.id !== id)) {
      return avisar.error('Error al eliminar usuario', { descripcion: fallo.mensaje ?? undefined })
    }
    avisar.exito('Usuario eliminado correctamente')
  }

  // Somebody in two branches counts in both, so the numbers on the chips can add up to more than
  // the team. Who has no branch shows up only under `TODAS`.
  const deSucursal = (id: string) => colaboradores.filter(({ sucursales }) => sucursales.includes(id))
  const visibles = filtro === TODAS ? colaboradores : deSucursal(filtro)
  // The chips stay when the chosen branch has nobody, so another one can still be picked; only the
  // list is left out.
  return (
    <div className="grid grid-cols-1 gap-4">
      {branches.length > 1 && (
        <Fichas
          etiqueta="Sucursal"
          valor={filtro}
          onCambio={setFiltro}
          opciones={[
            { valor: TODAS, etiqueta: 'Todas' },
            ...branches.map(({ id, name }) => ({
              valor: id,
              etiqueta: `${name} (${deSucursal(id).length})`,
            })),
          ]}
        />
      )}
      {visibles.length > 0 && (
        <ul className="@container divide-y rounded-xl border bg-card">
          {visibles.map((colaborador) => (
            <FilaColaborador
              key={colaborador.id}
              colaborador={colaborador}
              acciones={
                role === 'admin'
                  ? {
                      onEditar: () => onEditar(colaborador),
                      onEliminar: () => void eliminar(colaborador),
                      ...(colaborador.id !== user?.id && {
                        // For one's own account the spread of `false` adds no `onAcceso`, and the
                        // row then draws no button for it.
                        onAcceso: () => void cambiarAcceso(colaborador),
                      }),
                      cambiandoAcceso: cambiando === colaborador.id,
                    }
                  : undefined
              }
            />
          ))}
        </ul>
      )}
    </div>
  )
}
