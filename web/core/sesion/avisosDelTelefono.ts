import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/** A sign-out waits this long at most for the phone to be unlinked. */
const LIMITE_MS = 3_000

let token: string | null = null

/** This phone was registered for notifications under this token. */
export function recordarTokenPush(nuevo: string): void {
  token = nuevo
}

/** Whoever signs out must not go on receiving the restaurant's notifications on this phone. */
export async function desvincularPush(): Promise<void> {
  if (!token) return
  const propio = token
  token = null
  const { error } = await clienteBackend
    .from('device_tokens')
    .delete()
    .eq('token', propio)
    .abortSignal(AbortSignal.timeout(LIMITE_MS))
  if (error) console.warn('push: no se pudo desvincular el token', error.message)
}
