/*
 * Lists the campaigns it is handed, in the order they come, each with its text, its number of
 * sends, its audience and its time. It reads nothing but the branches, which turn a campaign's
 * branch id into a name.
 */
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { diaYHora } from '@/ordering/clientes/fechaEnPalabras.ts'
import type { CampanaEnviada } from '@/ordering/push/Campana.ts'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

export function UltimasEnviadas({ campanas }: { readonly campanas: readonly CampanaEnviada[] | undefined }) {
  const { branches } = useBranch()
  // Undefined means that the list is not there yet; an empty one is an answer and gets a sentence
  // of its own.
  if (!campanas) return <Esqueleto className="h-16" />
  if (campanas.length === 0) {
    return <p className="text-sm text-muted-foreground">Aún no has enviado promociones.</p>
  }
  // A branch that is not among those loaded still gets a general word instead of a blank.
  const nombreDe = (sucursal: string | null) => branches.find(({ id }) => id === sucursal)?.name ?? 'Sucursal'
  return (
    <ul className="divide-y">
      {campanas.map(({ id, title, body, target, branch_id, sent_count, created_at }) => (
        <li key={id} className="grid grid-cols-1 gap-0.5 py-3 text-sm first:pt-0 last:pb-0">
          <div className="flex items-center justify-between gap-3">
            <p className="truncate font-medium">{title}</p>
            <Insignia>{cuantos(sent_count, 'envío')}</Insignia>
          </div>
          <p className="truncate text-muted-foreground">{body}</p>
          <p className="text-xs text-muted-foreground">
            {target === 'branch' ? nombreDe(branch_id) : 'Todos'} · {diaYHora(created_at)}
          </p>
        </li>
      ))}
    </ul>
  )
}
