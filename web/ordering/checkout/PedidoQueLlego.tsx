/*
 * A status banner for the checkout that links to the order found.
 */
import { Check } from 'lucide-react'
import { Link } from 'react-router'
import type { PedidoHallado } from '@/ordering/checkout/usePedidoSinRespuesta.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

/** Tells whoever is about to order that an earlier order from this device has arrived. */
export function PedidoQueLlego({ pedido: { ruta, nombre, pagado } }: { readonly pedido: PedidoHallado }) {
  return (
    <Contenedor className="max-w-3xl pt-5 lg:max-w-6xl">
      <p role="status" className="flex gap-2.5 rounded-xl bg-success/12 p-4 text-sm text-pretty">
        <Check aria-hidden className="mt-0.5 size-4 shrink-0" />
        <span>
          {nombre ? `El pedido anterior, a nombre de ${nombre},` : 'Tu pedido anterior'}{' '}
          {pagado ? 'quedó pagado con tarjeta' : 'sí llegó a la sucursal'}, y ya no está en este carrito.{' '}
          <Link to={ruta} className="font-medium underline underline-offset-4">
            Seguir ese pedido
          </Link>
        </span>
      </p>
    </Contenedor>
  )
}
