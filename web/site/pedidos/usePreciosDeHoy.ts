import { useEffect, useEffectEvent } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { CartLine } from '@/site/carrito/Carrito.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import type { useCotizacion } from '@/site/pedidos/useCotizacion.ts'
import { avisar } from '@/ui/avisos.tsx'

/**
 * Brings the cart's lines to what the backend asks for them: a cart may have been put together last week. The change is told
 * once, because the cart keeps it.
 */
export function usePreciosDeHoy(
  lineas: readonly CartLine[],
  { data, isPlaceholderData }: Pick<ReturnType<typeof useCotizacion>, 'data' | 'isPlaceholderData'>,
): void {
  const { setPrices } = useCart()
  const precios = isPlaceholderData ? undefined : data?.precios
  const comparar = useEffectEvent((deHoy: readonly number[]) => {
    if (deHoy.length !== lineas.length) return
    // Several places ask, and the first of them tells.
    const cambiadas = setPrices(new Map(lineas.map(({ lineId }, i) => [lineId, Number(deHoy[i])])))
    if (cambiadas.length === 0) return
    const cambios = new Set(
      cambiadas.map(({ name, price }) => `${name} ahora cuesta ${formatearMoneda(price)}`),
    )
    avisar.nota('Cambiaron precios de tu carrito', {
      descripcion: `${[...cambios].join('. ')}.`,
      duracionMs: 8_000,
    })
  })
  useEffect(() => {
    if (precios) comparar(precios)
  }, [precios])
}
