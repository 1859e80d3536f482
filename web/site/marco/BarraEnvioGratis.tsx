import { useLocation } from 'react-router'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { envioGratisDesde } from '@/site/marco/envioGratis.ts'
import { sucursalDelCliente } from '@/site/sucursales/sucursalDelCliente.ts'
import { useSucursalesDelSitio } from '@/site/sucursales/useSucursalesDelSitio.ts'

/** Tells what makes many people order: that it is brought for nothing. */
export function BarraEnvioGratis() {
  const sucursales = useSucursalesDelSitio() ?? []
  // A branch's page speaks for that one, which may bring nothing, or ask for it.
  const deEsta = /^\/sucursales\/[^/]+\/([^/]+)/i.exec(useLocation().pathname)?.[1]
  const suya = deEsta ? sucursales.find(({ slug }) => slug === deEsta)?.id : sucursalDelCliente()
  const minimo = envioGratisDesde(sucursales, suya ?? null)
  if (minimo === null || !seOfrece('domicilio', deEsta)) return null
  return (
    <p className="sitio-lleno px-4 py-2 text-center text-sm">
      Envío a domicilio <strong>gratis</strong>{' '}
      {minimo > 0 ? `en compras mayores a ${formatearMoneda(minimo, 'corto')}` : 'en todos tus pedidos'}
    </p>
  )
}
