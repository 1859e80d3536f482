import { enlaceDeLlamada } from '@/core/texto/telefono.ts'
import { useContacto } from '@/site/informacion/useContacto.ts'

/** For whoever paid while the branch was closing: a kitchen that has gone home cooks nothing, and nobody else tells him. */
export function PorConfirmar() {
  const { telefono, whatsapp } = useContacto()
  const enlace = (telefono && enlaceDeLlamada(telefono)) || whatsapp?.enlace
  return (
    <p className="text-pretty">
      <strong className="font-semibold">
        Tu pago llegó cuando la sucursal ya no recibía pedidos, y falta que lo confirmen.
      </strong>{' '}
      {enlace && (
        <>
          <a href={enlace} className="font-medium underline underline-offset-4">
            {telefono ? `Llama al ${telefono}` : 'Escríbeles por WhatsApp'}
          </a>{' '}
          antes de esperarlo.{' '}
        </>
      )}
      Si lo cancelan, tu dinero regresa a tu tarjeta.
    </p>
  )
}
