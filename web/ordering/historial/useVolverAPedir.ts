import { leerPlatillosDeHoy } from '@/ordering/historial/leerPlatillosDeHoy.ts'
import { volverAPedir } from '@/ordering/historial/volverAPedir.ts'
import type { PedidoDelCliente } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import { useCart } from '@/site/carrito/useCart.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

const NADA = 'No se pudieron re-agregar los productos'
/** These tell what the customer still has to do: they are read, one below the other. */
const DURACION_MS = 8_000

/** Puts an old order back into the cart, and says what has to be chosen anew. */
export function useVolverAPedir() {
  const { add, setOpen } = useCart()

  const [ocupado, repetir] = useTarea(async (pedido: PedidoDelCliente) => {
    const ids = new Set(pedido.order_items.flatMap(({ product_id }) => product_id ?? []))
    if (ids.size === 0) return avisar.error(NADA)
    try {
      const { agregados, sinProteina, porArmar } = volverAPedir(pedido, await leerPlatillosDeHoy([...ids]))
      for (const { product, quantity, notes, protein } of agregados) add(product, quantity, notes, protein)
      if (agregados.length > 0) {
        avisar.exito('Productos agregados al carrito')
        setOpen(true)
      }
      if (porArmar > 0) {
        avisar.nota('Ese combo se arma de nuevo desde el menú, para elegir sus opciones.', {
          duracionMs: DURACION_MS,
        })
      }
      if (sinProteina > 0) {
        avisar.nota(`${sinProteina} platillo(s) necesitan que elijas la proteína desde el menú.`, {
          duracionMs: DURACION_MS,
        })
      }
    } catch (causa) {
      console.warn('volverAPedir', causa)
      avisar.error(NADA)
    }
  })
  return { ocupado, repetir }
}
