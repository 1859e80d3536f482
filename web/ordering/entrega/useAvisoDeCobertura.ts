import { useEffect, useRef } from 'react'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'

/** Tells the restaurant, once for each place, where a customer would have ordered if it were brought there. */
export function useAvisoDeCobertura({
  cobertura,
  entrega,
  quien,
  subtotal,
}: Pick<FormularioCheckout, 'cobertura' | 'entrega' | 'quien' | 'subtotal'>): void {
  const avisados = useRef(new Set<string>())
  const { punto, texto } = entrega
  useEffect(() => {
    if (cobertura !== 'fuera' || !punto) return
    const lugar = `${punto.lat.toFixed(5)},${punto.lng.toFixed(5)}`
    if (avisados.current.has(lugar)) return
    avisados.current.add(lugar)
    if (quien !== 'cliente') return
    llamarApiCliente('coverage_miss', {
      method: 'POST',
      body: { ...punto, address: texto, total: subtotal },
    }).catch((causa: unknown) => console.warn('coverage_miss', causa))
  })
}
