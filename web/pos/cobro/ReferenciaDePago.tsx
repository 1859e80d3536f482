import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

interface ReferenciaDePagoProps {
  readonly transferencia: boolean
  readonly sinInternet: boolean
  readonly valor: string
  readonly onCambio: (valor: string) => void
}

/** The payment's reference. Without network it alone will tell the bank's money from money that never came. */
export function ReferenciaDePago({ transferencia, sinInternet, valor, onCambio }: ReferenciaDePagoProps) {
  const nombre = transferencia ? 'Referencia de la transferencia' : 'Número de autorización de la terminal'
  return (
    <Campo
      etiqueta={`${nombre}${sinInternet ? ' *' : ' (opcional)'}`}
      ayuda={
        sinInternet &&
        transferencia &&
        'Sin internet no se puede confirmar la transferencia: queda marcada para revisarla.'
      }
    >
      <Entrada
        maxLength={120}
        autoComplete="off"
        placeholder={transferencia ? 'Clave de rastreo o folio' : 'Autorización del voucher'}
        value={valor}
        onChange={(evento) => onCambio(evento.target.value)}
      />
    </Campo>
  )
}
