import { MapPin } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Entrada } from '@/ui/Entrada.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface AddressAutocompleteProps {
  readonly value: string
  readonly onChange: (texto: string) => void
  readonly onBlur?: () => void
  readonly placeholder?: string
  readonly inputProps?: ComponentProps<typeof Entrada>
}

/** The field for an address. It offers no places: the client holds no key to a map, and the backend finds the address. */
export function AddressAutocomplete({
  value,
  onChange,
  onBlur,
  placeholder,
  inputProps,
}: AddressAutocompleteProps) {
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
        onChange={({ target }) => onChange(target.value)}
        onBlur={onBlur}
        className={unirClases('pl-10', inputProps?.className)}
      />
    </div>
  )
}
