import { useEffect } from 'react'
import { registerPush } from '@/site/cliente/registerPush.ts'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { sucursalDelCliente } from '@/site/sucursales/sucursalDelCliente.ts'

export function RegistroPushCliente() {
  const { isCustomer, customer } = useCustomer()
  const customerId = isCustomer ? customer?.id : undefined
  useEffect(() => {
    if (!customerId) return
    registerPush({ customerId, branchId: sucursalDelCliente() }).catch((causa: unknown) =>
      console.error('registerPush failed', causa),
    )
  }, [customerId])
  return null
}
