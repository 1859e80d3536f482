import { type ReactNode, useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { monedaEmpresa } from '@/core/empresa/empresaActual.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import {
  type Agregado,
  agregarAlCarrito,
  cambiarCantidad,
  contarUnidades,
  leerLineas,
  type PlatilloPedido,
  precioUnitario,
  sinLoPedido,
  subtotalDe,
} from '@/site/carrito/Carrito.ts'
import { guardarCarrito, seguirCarrito, textoDelCarrito } from '@/site/carrito/carritoGuardado.ts'
import { ContextoCarrito, type ValorCarrito } from '@/site/carrito/useCart.ts'

/** Keeps the cart of the restaurant that the page belongs to, on this device alone. */
export function CartProvider({ children }: { readonly children: ReactNode }) {
  // Each restaurant has its own cart: with another one, the text below is another.
  useTenant()
  const texto = useSyncExternalStore(seguirCarrito, textoDelCarrito, () => null)
  const items = useMemo(() => leerLineas(texto), [texto])
  const [open, setOpen] = useState(false)

  useEffect(() => {
    // Lines of an older version get their `lineId` while they are read; it has to be the same the next time.
    if (texto !== JSON.stringify(items)) guardarCarrito(items)
  }, [texto, items])

  const valor = useMemo(
    () => ({
      ...OPERACIONES,
      items,
      count: contarUnidades(items),
      subtotal: subtotalDe(items),
      add: (...[product, quantity = 1, notes = '', protein, armado]: Parameters<ValorCarrito['add']>) => {
        const agregado = { product, quantity, notes, protein, armado }
        guardarCarrito(agregarAlCarrito(lineas(), agregado))
        setOpen(true)
        rastrearAgregado(agregado)
      },
      open,
      setOpen,
    }),
    [items, open],
  )
  return <ContextoCarrito value={valor}>{children}</ContextoCarrito>
}

/** Read anew for each change: several may come before the page is drawn again. */
const lineas = () => leerLineas(textoDelCarrito())

const OPERACIONES = {
  setQty: (lineId: string, quantity: number) => guardarCarrito(cambiarCantidad(lineas(), lineId, quantity)),
  setPrices(precios: ReadonlyMap<string, number>) {
    const antes = lineas()
    const ahora = antes.map((linea) => ({ ...linea, price: precios.get(linea.lineId) ?? linea.price }))
    const cambiadas = ahora.filter(({ price }, i) => price !== antes[i]?.price)
    if (cambiadas.length > 0) guardarCarrito(ahora)
    return cambiadas
  },
  remove: (lineId: string) => guardarCarrito(cambiarCantidad(lineas(), lineId, 0)),
  clear: () => guardarCarrito([]),
  removeOrdered: (pedidos: readonly PlatilloPedido[]) => guardarCarrito(sinLoPedido(lineas(), pedidos)),
}

function rastrearAgregado(agregado: Agregado): void {
  const { product, quantity } = agregado
  rastrearEvento('AddToCart', {
    content_type: 'product',
    content_ids: [product.id],
    content_name: product.name,
    contents: [{ id: product.id, quantity }],
    value: redondearCentavos(precioUnitario(agregado) * quantity),
    currency: monedaEmpresa(),
  })
}
