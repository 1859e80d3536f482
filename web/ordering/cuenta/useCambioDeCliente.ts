import { useState } from 'react'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { avisar } from '@/ui/avisos.tsx'

interface Cambio {
  readonly body: object
  readonly exito: string
  readonly alFallar: (causa: unknown) => string
}

/** Changes something that the restaurant keeps of the signed-in customer, and has him read again. */
export function useCambioDeCliente(releer: () => Promise<void>) {
  const [ocupado, setOcupado] = useState(false)
  async function cambiar(accion: string, { body, exito, alFallar }: Cambio): Promise<void> {
    setOcupado(true)
    try {
      await llamarApiCliente(accion, { method: 'POST', body })
      await releer()
      avisar.exito(exito)
    } catch (causa) {
      avisar.error(alFallar(causa))
    } finally {
      setOcupado(false)
    }
  }
  return { ocupado, cambiar }
}
