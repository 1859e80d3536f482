/*
 * Draws entries of the audit log, for the whole platform or for one restaurant, in the order they
 * are given. Each shows its action, target and details on the left, and on the right who did it
 * and when.
 */
import { Link } from 'react-router'
import { etiquetasBitacora } from '@/platform/console/etiquetasBitacora.ts'
import { fechaPlataforma } from '@/platform/console/fechaPlataforma.ts'
import type { EntradaBitacora } from '@/platform/console/RespuestasPlataforma.ts'

interface ListaBitacoraProps {
  readonly entradas: readonly EntradaBitacora[]
  /** Whether each entry leads to its restaurant. */
  readonly conEmpresa?: boolean
}

/**
 * An action without a label in etiquetasBitacora appears under its raw name, and an entry without
 * an actor's address counts as the system's. The link needs both conEmpresa and a company_id.
 */
export function ListaBitacora({ entradas, conEmpresa = false }: ListaBitacoraProps) {
  if (entradas.length === 0) return <p className="text-sm text-muted-foreground">Sin movimientos.</p>
  return (
    <ul className="divide-y text-sm">
      {entradas.map((entrada) => {
        // Worked out beforehand because an empty text leaves out the whole paragraph.
        const detalle = detallar(entrada.details)
        return (
          <li key={entrada.id} className="flex flex-wrap justify-between gap-x-6 gap-y-1 py-3">
            <div className="min-w-0 grow basis-64 wrap-anywhere">
              <p>
                <span className="font-medium">{etiquetasBitacora[entrada.action] ?? entrada.action}</span>
                {entrada.target && ` · ${entrada.target}`}
                {conEmpresa && entrada.company_id && (
                  <>
                    {' · '}
                    <Link
                      to={`/plataforma/empresas/${entrada.company_id}`}
                      className="text-enfasis underline underline-offset-4"
                    >
                      {entrada.empresa || entrada.slug}
                    </Link>
                  </>
                )}
              </p>
              {detalle && <p className="text-muted-foreground">{detalle}</p>}
            </div>
            <div className="flex flex-wrap gap-x-3 text-muted-foreground sm:block sm:text-right">
              <p className="wrap-anywhere">{entrada.actor_email || 'sistema'}</p>
              <p className="tabular-nums">{fechaPlataforma(entrada.created_at, true)}</p>
            </div>
          </li>
        )
      })}
    </ul>
  )
}

/**
 * Joins the change and the reason, whichever are there. From “a” to “b” with the reason “c” gives
 * “a → b · “c””; with the reason alone the arrow and the dot are gone.
 */
export function detallar(detalles: EntradaBitacora['details']): string {
  // Details may be null or missing and then give an empty text. A change is told when both its
  // sides are filled; one side alone is left out.
  const { antes, despues, motivo } = detalles ?? {}
  return [antes && despues && `${antes} → ${despues}`, motivo && `“${motivo}”`].filter(Boolean).join(' · ')
}
