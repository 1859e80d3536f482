import { MapPin } from 'lucide-react'
import { type ComponentProps, useId } from 'react'
import { type Lugar, useLugares } from '@/ordering/entrega/useLugares.ts'
import { Entrada } from '@/ui/Entrada.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface AddressAutocompleteProps {
  readonly value: string
  readonly onChange: (texto: string) => void
  /** Called in place of `onChange` when one of the offered places is picked. */
  readonly onSelect: (lugar: Lugar) => void
  readonly onBlur?: () => void
  readonly placeholder?: string
  readonly inputProps?: ComponentProps<typeof Entrada>
}

/** The field for an address. It offers places where the backend has a service for them, by the browser's own list. */
export function AddressAutocomplete({
  value,
  onChange,
  onSelect,
  onBlur,
  placeholder,
  inputProps,
}: AddressAutocompleteProps) {
  const lista = useId()
  const lugares = useLugares(value)

  function escribir(texto: string): void {
    const lugar = lugares.find(({ address }) => address === texto)
    if (lugar) onSelect(lugar)
    else onChange(texto)
  }

  return (
    <div className="relative">
      <MapPin
        aria-hidden
        className="pointer-events-none absolute top-1/2 left-3 size-4 -translate-y-1/2 text-muted-foreground"
      />
      <Entrada
        autoComplete="off"
        aria-label={placeholder ?? 'Dirección'}
        placeholder={placeholder ?? 'Escribe tu dirección…'}
        {...inputProps}
        value={value}
        onChange={({ target }) => escribir(target.value)}
        list={lista}
        onBlur={onBlur}
        className={unirClases('pl-10', inputProps?.className)}
      />
      <datalist id={lista}>
        {lugares.map(({ address }) => (
          <option key={address} value={address} />
        ))}
      </datalist>
    </div>
  )
}
