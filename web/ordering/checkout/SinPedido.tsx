import { Link } from 'react-router'
import { pedidosDeInvitado } from '@/ordering/historial/pedidosDeInvitado.ts'
import { IlustracionCarritoVacio } from '@/site/ilustraciones/IlustracionCarritoVacio.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

/** The checkout of somebody who has nothing to order. */
export function SinPedido({ titulo }: { readonly titulo: string }) {
  return (
    <Contenedor angosto className="sitio py-20 text-center">
      <IlustracionCarritoVacio className="mx-auto size-24 text-enfasis" />
      <h1 className="sitio-h sitio-h-seccion mt-6 mb-8">{titulo}</h1>
      <div className="mx-auto grid max-w-xs gap-3">
        {/* Whoever loads the page anew after ordering comes upon this, too. */}
        {pedidosDeInvitado().length > 0 && (
          <Link to="/mis-pedidos" className="sitio-btn sitio-btn-contorno order-last">
            Ver mis pedidos
          </Link>
        )}
        <Link to="/menu" className="sitio-btn sitio-btn-primario">
          Ver el menú
        </Link>
      </div>
    </Contenedor>
  )
}
