/*
 * Turns the outcome of sending a ticket into one notice, chosen by its `tipo`. The sentence about
 * the kitchen's ticket is built separately, because `useComandasInterrumpidas` needs it too.
 */
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { Impresion } from '@/pos/offline/comandaSinInternet.ts'
import type { ResultadoEnvio } from '@/pos/ticket/enviarTicket.ts'
import { avisar } from '@/ui/avisos.tsx'

const SOBRE_EL_ENVIO = 'envío del ticket'

/** Tells the cashier where the ticket went. */
export function avisarEnvio(resultado: ResultadoEnvio): void {
  // An earlier refusal is withdrawn first, or it would still stand beside the news of a later
  // success.
  avisar.retirar(SOBRE_EL_ENVIO)
  switch (resultado.tipo) {
    case 'creado': {
      const { porPagar, descuento, envio } = resultado
      avisar.exito('Orden creada', {
        descripcion: `Orden enviada a cocina - ${formatearImporte(porPagar)}${
          descuento > 0 ? ` (con descuento de ${formatearImporte(descuento)})` : ''
        }${envio > 0 ? ` (incluye envío de ${formatearImporte(envio)})` : ''}`,
      })
      return
    }
    case 'guardado': {
      const { porPagar, folio, impreso } = resultado
      // An order that was kept but not printed is reported as an error, since somebody must tell
      // the kitchen.
      avisar[impreso ? 'exito' : 'error'](`Guardado sin internet · ${folio}`, {
        descripcion: `${formatearImporte(porPagar)} · se sube solo cuando vuelva el internet. ${comoSalioLaComanda(resultado)}`,
      })
      return
    }
    case 'rechazado':
      avisar.error('No se pudo crear la orden', { descripcion: resultado.mensaje, sobre: SOBRE_EL_ENVIO })
  }
}

/** Whether the kitchen has its ticket of an order that waits in the queue. */
export function comoSalioLaComanda({ impreso, errorImpresion }: Impresion): string {
  if (impreso) return 'Comanda impresa.'
  // The reason loses its final full stop to fit the brackets: "Sin papel." becomes "(Sin papel)".
  return `No se imprimió la comanda${errorImpresion ? ` (${errorImpresion.replace(/\.$/, '')})` : ''}: avisa a cocina.`
}
