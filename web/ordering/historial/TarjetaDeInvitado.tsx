import { Link } from 'react-router'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { PedidoDeInvitado } from '@/ordering/historial/pedidosDeInvitado.ts'
import { haAcabado } from '@/ordering/seguimiento/avancePedido.ts'
import { fechaDePedido } from '@/ordering/seguimiento/fechaDePedido.ts'
import { leerPorLiga } from '@/ordering/seguimiento/leerPorLiga.ts'
import { totalDePedido } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import { tituloPorLiga } from '@/ordering/seguimiento/textosPorLiga.ts'
import { useSondeo } from '@/ordering/seguimiento/useSondeo.ts'

const CADA_MS = 12_000

/** An order that was made on this device without an account. */
export function TarjetaDeInvitado({ pedido: { token, hecho } }: { readonly pedido: PedidoDeInvitado }) {
  const { datos } = useSondeo({
    clave: ['pedido-por-liga', token],
    leer: () => leerPorLiga(token),
    cadaMs: CADA_MS,
    termina: haAcabado,
  })
  const fecha = fechaDePedido(new Date(hecho).toISOString())
  return (
    <article aria-label={`Pedido del ${fecha}`} className="sitio-tarjeta grid gap-4 p-5 sm:p-6">
      <header className="grid gap-1">
        <p className="text-sm text-muted-foreground tabular-nums">
          {datos?.order_number && `#${datos.order_number} · `}
          {fecha}
        </p>
        <h2 className="sitio-h text-2xl">{datos ? tituloPorLiga(datos) : 'Tu pedido'}</h2>
      </header>
      {datos?.items && datos.items.length > 0 && (
        <p className="flex items-baseline justify-between gap-4">
          <span className="line-clamp-2 wrap-anywhere text-muted-foreground">
            {datos.items.map(({ qty, name }) => `${qty}× ${name}`).join(', ')}
          </span>
          <span className="font-semibold tabular-nums">{formatearMoneda(totalDePedido(datos))}</span>
        </p>
      )}
      <Link
        to={`/p/${token}`}
        className={`sitio-btn ${datos && haAcabado(datos) ? 'sitio-btn-contorno' : 'sitio-btn-primario'}`}
      >
        {datos && haAcabado(datos) ? 'Ver mi pedido' : 'Seguir mi pedido'}
      </Link>
    </article>
  )
}
