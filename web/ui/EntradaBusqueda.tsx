/*
 * A controlled search field: the text lives with the caller, and both typing and the clearing
 * cross report through `onCambio`. The cross exists only while there is text, and the browser's
 * own is hidden so that two never show.
 */
import { Search, X } from 'lucide-react'
import { type ComponentProps, useRef } from 'react'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * What is left out here is set by the component itself. Other props reach the input and may
 * replace its defaults, such as `autoComplete`, but `className` goes to the wrapper around it.
 */
interface EntradaBusquedaProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  readonly valor: string
  readonly onCambio: (valor: string) => void
  /** What the cross says that empties the field. */
  readonly limpiar?: string
}

/** What to look for in a list. */
export function EntradaBusqueda({
  valor,
  onCambio,
  limpiar = 'Limpiar búsqueda',
  className,
  ...resto
}: EntradaBusquedaProps) {
  const campo = useRef<HTMLInputElement>(null)
  return (
    <div className={unirClases('relative', className)}>
      <Search
        aria-hidden
        className="pointer-events-none absolute top-1/2 left-3 size-4 -translate-y-1/2 text-muted-foreground"
      />
      <Entrada
        ref={campo}
        type="search"
        autoComplete="off"
        value={valor}
        onChange={(evento) => onCambio(evento.target.value)}
        className="px-10 placeholder:text-sm [&::-webkit-search-cancel-button]:hidden"
        {...resto}
      />
      {valor && (
        <BotonIcono
          icono={X}
          etiqueta={limpiar}
          className="absolute inset-y-0 right-0 text-muted-foreground"
          onClick={() => {
            onCambio('')
            // The cross disappears, and the focus would go with it.
            campo.current?.focus()
          }}
        />
      )}
    </div>
  )
}
