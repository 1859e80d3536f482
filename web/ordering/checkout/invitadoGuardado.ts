import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { esObjeto } from '@/site/documento/DocumentoSitio.ts'

interface Invitado {
  readonly name: string
  readonly phone: string
}

const VALE_MS = 90 * 86_400_000
const clave = () => claveAlmacenamiento('invitado', true)

/** Under which name and number somebody without an account ordered last on this device. */
export function leerInvitadoGuardado(ahora = Date.now()): Partial<Invitado> {
  const guardado = recordadoJson(clave())
  if (!esObjeto(guardado)) return {}
  const { name, phone, guardadoEn } = guardado
  if (typeof guardadoEn !== 'number' || ahora - guardadoEn > VALE_MS) {
    recordar(clave(), null)
    return {}
  }
  return {
    ...(typeof name === 'string' && { name }),
    ...(typeof phone === 'string' && { phone }),
  }
}

export function guardarInvitado(invitado: Invitado): void {
  recordar(clave(), JSON.stringify({ ...invitado, guardadoEn: Date.now() }))
}
