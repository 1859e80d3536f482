import { Check, LoaderCircle } from 'lucide-react'
import { unirClases } from '@/ui/unirClases.ts'

interface LineaRevisionProps {
  /** Without a word it is on its way. */
  readonly ok?: boolean | undefined
  readonly children: string
}

/** One thing that has to be right for a domain to work. */
export function LineaRevision({ ok, children }: LineaRevisionProps) {
  return (
    <li className={unirClases('flex gap-2', !ok && 'text-muted-foreground')}>
      <span aria-hidden className="grid size-5 shrink-0 place-items-center [&_svg]:size-4">
        {ok ? (
          <Check className="text-success" />
        ) : ok === false ? (
          '•'
        ) : (
          <LoaderCircle className="animate-spin" />
        )}
      </span>
      <span className="min-w-0 text-pretty break-words">{children}</span>
    </li>
  )
}
