import { avisoComanderaApagada } from '@/printing/avisoComanderaApagada.ts'
import { avisar } from '@/ui/avisos.tsx'

/** Warns when no till prints for the kitchen: the order is made, and somebody has to tell the cooks. */
export async function avisarSinComandera(branchId: string, usaComandera: boolean): Promise<void> {
  const aviso = await avisoComanderaApagada(branchId, usaComandera)
  if (aviso) avisar.error('No salió la comanda', { descripcion: aviso })
}
