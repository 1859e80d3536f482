import { useCallback, useEffect, useState } from 'react'
import { useReintento } from '@/core/conexion/useReintento.ts'
import {
  type EmpresaDelHost,
  resolverEmpresaPorHost,
} from '@/core/empresa/proveedor/resolverEmpresaPorHost.ts'

/** The restaurant of the page's address, and the way to ask for it again. */
export function useEmpresaDelHost(): [EmpresaDelHost, () => Promise<void>] {
  const [host, setHost] = useState<EmpresaDelHost>({ estado: 'buscando' })
  const resolver = useCallback(async () => {
    const hallada = await resolverEmpresaPorHost()
    // A restaurant once found stays through later failures: somebody may be in the middle of an order.
    setHost((previa) =>
      previa.estado === 'encontrada' && hallada.estado !== 'encontrada' ? previa : hallada,
    )
  }, [])
  useEffect(() => void resolver(), [resolver])
  useReintento(host.estado === 'sinRespuesta', resolver)
  return [host, resolver]
}
