import { useState } from 'react'
import { Entrada } from '@/ui/Entrada.tsx'

interface EntradaFechaProps {
  /** `YYYY-MM-DD` */
  readonly valor: string
  /** Empty where the date was taken away. */
  readonly onCambio: (fecha: string) => void
}

/** A date by which something long is worked out. While a year is typed, browsers tell of the years 2, 20 and 202. */
export function EntradaFecha({ valor, onCambio }: EntradaFechaProps) {
  const [escrita, setEscrita] = useState<string | null>(null)
  return (
    <Entrada
      type="date"
      value={escrita ?? valor}
      onChange={({ target: { value } }) => {
        setEscrita(value)
        if (value === '' || value >= '2000') onCambio(value)
      }}
      onBlur={() => setEscrita(null)}
    />
  )
}
