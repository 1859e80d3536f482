import { type ComponentProps, useState } from 'react'
import { Entrada } from '@/ui/Entrada.tsx'

interface EntradaFechaProps
  extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'onBlur' | 'onKeyDown' | 'type' | 'max'> {
  /** `YYYY-MM-DD`, with `conHora` followed by `THH:MM`. */
  readonly valor: string
  /** Empty where the date was taken away. */
  readonly onCambio: (fecha: string) => void
  readonly conHora?: boolean
  readonly max?: string
  /** Whether it lies behind us, as birthdays do: "85" means 1985. */
  readonly pasada?: boolean
}

/**
 * Every date that is typed. While a year is typed, browsers tell of the years 2, 20 and 202: what is worked out by the date
 * waits. Who stops at "27" means 2027, and the year 27 would count in no month.
 */
export function EntradaFecha({
  valor,
  onCambio,
  conHora = false,
  max = conHora ? '2099-12-31T23:59' : '2099-12-31',
  pasada = false,
  ...resto
}: EntradaFechaProps) {
  const [escrita, setEscrita] = useState<string | null>(null)

  function terminar(): void {
    setEscrita(null)
    if (!escrita?.startsWith('00')) return
    const deEsteSiglo = `20${escrita.slice(2)}`
    onCambio(pasada && deEsteSiglo > max ? `19${escrita.slice(2)}` : deEsteSiglo)
  }

  return (
    <Entrada
      {...resto}
      type={conHora ? 'datetime-local' : 'date'}
      max={max}
      value={escrita ?? valor}
      onChange={({ target: { value } }) => {
        setEscrita(value)
        if (value === '' || value >= '1900') onCambio(value)
      }}
      onBlur={terminar}
      // It sends the form while the field still has the focus.
      onKeyDown={({ key }) => key === 'Enter' && terminar()}
    />
  )
}
