import { useCallback, useEffect, useState } from 'react'
import { useAlDia } from '@/core/conexion/useAlDia.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { claveDeHost } from '@/core/direccion/claveDeHost.ts'
import { normalizarEmpresa } from '@/core/empresa/proveedor/normalizarEmpresa.ts'
import {
  type EmpresaDelHost,
  resolverEmpresaPorHost,
} from '@/core/empresa/proveedor/resolverEmpresaPorHost.ts'
import { paginaServida } from '@/core/sitio/paginaServida.ts'

/** The restaurant of the page's address, and the way to ask for it again. */
export function useEmpresaDelHost(): [EmpresaDelHost, () => Promise<void>] {
  const [host, setHost] = useState<EmpresaDelHost>(empresaServida)
  const resolver = useCallback(async () => {
    const hallada = await resolverEmpresaPorHost()
    // A restaurant once found stays through later failures: somebody may be in the middle of an order.
    setHost((previa) =>
      (previa.estado === 'encontrada' && hallada.estado !== 'encontrada') ||
      // The same object: every screen would be drawn again for nothing.
      JSON.stringify(previa) === JSON.stringify(hallada)
        ? previa
        : hallada,
    )
  }, [])
  useEffect(() => void resolver(), [resolver])
  // A guest comes back to his tab once orders are taken again.
  useAlDia(resolver)
  useReintento(host.estado === 'sinRespuesta', resolver)
  return [host, resolver]
}

/** The server may have sent the restaurant along with the page. */
function empresaServida(): EmpresaDelHost {
  const servida = paginaServida()
  const empresa = servida?.host === claveDeHost() ? normalizarEmpresa(servida?.empresa) : null
  return empresa ? { estado: 'encontrada', empresa } : { estado: 'buscando' }
}
