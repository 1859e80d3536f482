import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface Cambio {
  readonly body: object
  readonly exito: string
  readonly alFallar: (causa: unknown) => string
}

/** Changes something that the restaurant keeps of the signed-in customer, and has him read again. */
export function useCambioDeCliente(releer: () => Promise<void>) {
  const [ocupado, cambiar] = useTarea(async (accion: string, { body, exito, alFallar }: Cambio) => {
    try {
      await llamarApiCliente(accion, { method: 'POST', body })
      await releer()
      avisar.exito(exito)
    } catch (causa) {
      avisar.error(alFallar(causa))
    }
  })
  return { ocupado, cambiar }
}
