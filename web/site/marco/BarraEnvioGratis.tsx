import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { paginaServidaDe } from '@/core/sitio/paginaServida.ts'
import { muestraEnvioGratis } from '@/site/marco/envioGratis.ts'
import { type CartaDelSitio, useCartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import { sucursalDelCliente } from '@/site/sucursales/sucursalDelCliente.ts'
import { lasQueTomanPedidosWeb } from '@/site/sucursales/sucursalesWeb.ts'

/** Tells what makes many people order: that it is brought for nothing. */
export function BarraEnvioGratis() {
  const { data: ajustes = ajustesServidos() } = useCartaDelSitio(ajustesDeEnvio)
  if (!seOfrece('domicilio') || !muestraEnvioGratis(ajustes)) return null
  const minimo = Number(ajustes?.delivery_min_order ?? 0)
  return (
    <p className="sitio-lleno px-4 py-2 text-center text-sm">
      Envío a domicilio <strong>gratis</strong>{' '}
      {minimo > 0 ? `en compras mayores a $${minimo}` : 'en todos tus pedidos'}
    </p>
  )
}

/** Known with the page itself: read later, the ribbon would push down what somebody is reading already. */
function ajustesServidos() {
  const entregas = paginaServidaDe(idEmpresaActual() ?? '')?.entregas
  return entregas ? ajustesDeEnvio({ sucursales: entregas as CartaDelSitio['sucursales'] }) : null
}

/** Of the branch that the visitor ordered from last, or else of the first. */
function ajustesDeEnvio({ sucursales }: Pick<CartaDelSitio, 'sucursales'>) {
  const abiertas = lasQueTomanPedidosWeb(sucursales)
  const suya = sucursalDelCliente()
  return (abiertas.find(({ id }) => id === suya) ?? abiertas[0])?.ajustes ?? null
}
