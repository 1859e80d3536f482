/*
 * Draws the button that sends the order, deciding when it can be pressed and what it says. During
 * a wait a spinner replaces the text; otherwise `textoConfirmar` words it from the opening hours,
 * the coverage, the payment and the registration.
 */
import { LoaderCircle } from 'lucide-react'
import type { PasosDelPedido } from '@/ordering/checkout/PasosDelPedido.ts'
import { textoConfirmar, textoSinEntrega } from '@/ordering/checkout/textoConfirmar.ts'
import { BotonDePedido } from '@/site/pedidos/BotonDePedido.tsx'

export function BotonConfirmar({ formulario, registro, ocupado, confirmar }: PasosDelPedido) {
  // Apart from waiting, three things disable the button: `entrega.ubicando`, a closed `horario`,
  // and any text from `textoSinEntrega`.
  const { cargando, cobertura, entrega, horario, pago } = formulario
  const espera = ocupado || cargando
  // The total is passed as null while the shipping is unknown. `faltaMandarCodigo` matters only
  // while `registrando` is true; otherwise the registration step is 'no'.
  const { registrando, faltaMandarCodigo, total } = registro
  return (
    <BotonDePedido
      data-tour="confirmar"
      disabled={espera || entrega.ubicando || !horario.open || textoSinEntrega(cobertura) !== null}
      aria-busy={espera}
      onClick={confirmar}
    >
      {espera ? (
        <LoaderCircle role="status" aria-label="Un momento" className="animate-spin" />
      ) : (
        textoConfirmar({
          horario,
          cobertura,
          conTarjeta: pago.elegido === 'tarjeta_online',
          total: formulario.envioPorSaber ? null : total,
          registro: registrando ? (faltaMandarCodigo ? 'mandarCodigo' : 'crear') : 'no',
        })
      )}
    </BotonDePedido>
  )
}
