import { ChevronDown, ChevronRight, CircleAlert, CircleCheck } from 'lucide-react'
import { type Ref, useState } from 'react'
import { Link } from 'react-router'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { Apartado } from '@/reports/panel/Apartado.tsx'
import { leerArranque } from '@/reports/panel/leerArranque.ts'
import { leerEnOtras } from '@/reports/panel/leerEnOtras.ts'
import { leerPendientes } from '@/reports/panel/leerPendientes.ts'
import type { Pendiente } from '@/reports/panel/Pendiente.ts'
import { pasosArranque } from '@/reports/panel/pasosArranque.ts'
import { pendientesDeOtras } from '@/reports/panel/pendientesDeOtras.ts'
import { pendientesInicio } from '@/reports/panel/pendientesInicio.ts'
import { type DiaDeSucursal, useDelDia } from '@/reports/panel/useDelDia.ts'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** Of more, only what is urgent stands open: today's figures below must stay in sight. */
const A_LA_VISTA = 3

export function RequiereAtencion(dia: DiaDeSucursal) {
  const pasos = useDelDia('inicio-arranque', dia, leerArranque)
  const alertas = useDelDia('inicio-pendientes', dia, leerPendientes)
  const { branches } = useBranch()
  const puedeCobrarEnvio = useAuth().role === 'admin'
  // The panel does not wait for it: these are for whoever has several branches.
  const { datos: enOtras } = useDelDia('inicio-otras', dia, (sucursal, hoy) =>
    leerEnOtras(sucursal, branches, hoy),
  )
  const { hueco, medir } = useLugarGuardado(
    'requiere-atencion',
    pasos.datos && alertas.datos ? true : undefined,
  )
  return (
    <Apartado titulo="Requiere tu atención">
      {alertas.falla ? (
        <p role="alert" className="text-sm text-destructive">
          No se pudieron revisar los pendientes. Recarga la página para intentarlo de nuevo.
        </p>
      ) : pasos.datos && alertas.datos ? (
        <Lista
          ref={medir}
          pasos={pasosArranque(pasos.datos)}
          alertas={[
            ...pendientesInicio(
              alertas.datos,
              branches.some(({ id, is_active }) => id === dia.sucursal && !is_active),
            ),
            ...(enOtras ? pendientesDeOtras(enOtras, branches, { puedeCobrarEnvio }) : []),
          ]}
        />
      ) : (
        (hueco ?? <EsqueletoLista filas={A_LA_VISTA} />)
      )}
    </Apartado>
  )
}

interface ListaProps {
  readonly ref: Ref<HTMLElement>
  /** What a new restaurant begins with. */
  readonly pasos: readonly Pendiente[]
  readonly alertas: readonly Pendiente[]
}

function Lista({ ref, pasos, alertas }: ListaProps) {
  const [todas, setTodas] = useState(false)
  const { setCurrentBranch } = useBranch()
  const urgentes = alertas.filter(({ urgente }) => urgente)
  const pendientes = [...pasos, ...urgentes, ...alertas.filter(({ urgente }) => !urgente)]
  const aLaVista = Math.max(A_LA_VISTA, pasos.length + urgentes.length)
  const ocultas = todas ? 0 : pendientes.length - aLaVista
  if (pendientes.length === 0) {
    return (
      <p
        ref={ref as Ref<HTMLParagraphElement>}
        className="flex items-center gap-3 rounded-xl border bg-card px-4 py-3.5 text-sm"
      >
        <CircleCheck aria-hidden className="size-5 shrink-0 text-success" />
        Todo en orden: no hay nada pendiente.
      </p>
    )
  }
  return (
    <ul
      ref={ref as Ref<HTMLUListElement>}
      className="divide-y overflow-hidden rounded-xl border bg-card text-sm"
    >
      {pendientes
        .slice(0, ocultas > 1 ? aLaVista : undefined)
        .map(({ id, texto, accion, path, urgente, sucursal }) => (
          <li key={id}>
            <Link
              to={path}
              onClick={() => sucursal && setCurrentBranch(sucursal)}
              className="flex min-h-13 items-center gap-3 px-4 py-2.5 hover:bg-accent"
            >
              <CircleAlert
                aria-hidden
                className={unirClases('size-5 shrink-0', urgente ? 'text-destructive' : 'text-warning')}
              />
              <span className="min-w-0 flex-1">{texto}</span>
              <span className="flex shrink-0 items-center gap-0.5 font-medium text-enfasis">
                {accion}
                <ChevronRight aria-hidden className="size-4" />
              </span>
            </Link>
          </li>
        ))}
      {ocultas > 1 && (
        <li>
          <button
            type="button"
            onClick={() => setTodas(true)}
            className="flex min-h-11 w-full items-center justify-center gap-1 px-4 text-muted-foreground hover:bg-accent"
          >
            Ver {ocultas} más
            <ChevronDown aria-hidden className="size-4" />
          </button>
        </li>
      )}
    </ul>
  )
}
