import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'

/** Has the backend change or try an integration. What it refuses is thrown in words for whoever asked. */
export async function llamarIntegraciones<Datos>(cuerpo: Record<string, unknown>): Promise<Datos> {
  const { datos, fallo } = await invocarFuncion<Datos>('integrations-save', cuerpo)
  if (fallo) throw new Error(fallo.mensaje ?? 'No se pudo completar. Intenta de nuevo.')
  return datos
}
