/*
 * Shows one toggle button for each branch and reports the whole new choice with each press. It
 * holds no choice of its own: `valor` comes from the parent, which has to pass the new list back
 * for a button to change.
 */
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { Button } from '@/ui/Button.tsx'

interface SelectorSucursalesProps {
  readonly valor: readonly string[]
  readonly onCambio: (sucursales: string[]) => void
}

/** The branches in which somebody works, each of which is pressed or not. */
export function SelectorSucursales({ valor, onCambio }: SelectorSucursalesProps) {
  const { branches } = useBranch()
  return (
    <fieldset className="min-w-0">
      <legend className="text-sm font-medium">Sucursales</legend>
      <div className="mt-1.5 flex flex-wrap gap-2">
        {branches.map(({ id, name }) => {
          // With `a` and `b` chosen, pressing `a` reports only `b`, and pressing `c` reports `a`,
          // `b`, `c`. Ids in `valor` that have no button here are kept.
          const elegida = valor.includes(id)
          return (
            <Button
              key={id}
              variant={elegida ? 'default' : 'outline'}
              aria-pressed={elegida}
              onClick={() => onCambio(elegida ? valor.filter((otra) => otra !== id) : [...valor, id])}
              className="max-w-full rounded-full"
            >
              <span className="truncate">{name}</span>
            </Button>
          )
        })}
      </div>
      <p className="mt-1.5 text-sm text-muted-foreground">
        Dónde puede trabajar. Puede ser más de una (por ejemplo, un repartidor que cubre dos sucursales).
      </p>
    </fieldset>
  )
}
