import { useRef, useState } from 'react'
import { invocarFuncion, type RespuestaDeFuncion } from '@/core/backend/invocarFuncion.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { type Campana, pedidoDeEnvio } from '@/ordering/push/Campana.ts'

interface Entrega {
  readonly sent?: number
  /** There are more phones than one call can reach. */
  readonly faltan?: boolean
}

/**
 * Sends a campaign under a key that it keeps until it has reached everybody: pressed again after a failure, it goes on
 * where it was, and no phone rings twice.
 */
export function useEnvioDeCampana() {
  const ultimo = useRef({ contenido: '', envio: '' })
  const enviandose = useRef(false)
  const [enviando, setEnviando] = useState(false)

  async function enviar(campana: Campana): Promise<RespuestaDeFuncion<Entrega> | null> {
    // The button is only off once the screen has been drawn again.
    if (enviandose.current) return null
    enviandose.current = true
    setEnviando(true)
    const pedido = pedidoDeEnvio(campana)
    const contenido = JSON.stringify(pedido)
    if (ultimo.current.contenido !== contenido) ultimo.current = { contenido, envio: nuevoUuid() }
    const { envio } = ultimo.current
    let respuesta: RespuestaDeFuncion<Entrega>
    do respuesta = await invocarFuncion<Entrega>('send-push', { ...pedido, envio })
    while (respuesta.datos?.faltan)
    if (respuesta.datos) ultimo.current = { contenido: '', envio: '' }
    enviandose.current = false
    setEnviando(false)
    return respuesta
  }

  return { enviando, enviar }
}
