import { leerMenuGuardado } from '@/core/local/menuGuardado.ts'
import { dispositivoRegistrado } from '@/pos/cola/dispositivo.ts'
import { siguienteFolio } from '@/pos/cola/GeneradorFolios.ts'
import type { PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import { armarPedido, type DatosPedido, esRonda } from '@/pos/offline/armarPedido.ts'
import { destinoDeComandas } from '@/printing/destinoDeComandas.ts'
import { estacionTieneRonda } from '@/printing/estacion/rondasDeEsteEquipo.ts'

/** An order as it is sold without network: priced by the device's menu, numbered by the device, and printed by it where it can. */
export async function pedidoSinInternet(datos: DatosPedido): Promise<PedidoEnCola> {
  const { branchId } = datos
  if (!(await dispositivoRegistrado(branchId))) {
    throw new Error(
      'Esta Caja nunca se conectó a internet en esta sucursal: conéctala una vez para poder vender sin internet.',
    )
  }
  const pedido = await armarPedido(datos, await leerMenuGuardado())
  return {
    ...pedido,
    folio: esRonda(datos) ? null : await siguienteFolio(branchId),
    imprime_sucursal: estacionTieneRonda(branchId, pedido.batch_id) || destinoDeComandas() === null,
  }
}
