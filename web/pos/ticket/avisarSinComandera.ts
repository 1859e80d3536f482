import { avisoComanderaApagada } from '@/printing/avisoComanderaApagada.ts'
import { avisar } from '@/ui/avisos.tsx'

/** The order is made; only its paper is missing, and somebody has to tell the kitchen. */
export async function avisarSinComandera(branchId: string, usaComandera: boolean): Promise<void> {
  const aviso = await avisoComanderaApagada(branchId, usaComandera)
  if (aviso) avisar.error('No salió la comanda', { descripcion: aviso })
}
