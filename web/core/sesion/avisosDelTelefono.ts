import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/** A sign-out waits this long at most for the phone to be unlinked. */
const LIMITE_MS = 3_000

let token: string | null = null

/** Notes the token under which this phone was registered for notifications. */
export function recordarTokenPush(nuevo: string): void {
  token = nuevo
}

export function tokenPush(): string | null {
  return token
}

/** Whoever signs out must not go on receiving the restaurant's notifications on this phone. */
export async function desvincularPush(): Promise<void> {
  if (!token) return
  const propio = token
  token = null
  // An abort signal would end the request, but not the wait for a session that is being renewed for it.
  const { error } = await Promise.race([
    clienteBackend.from('device_tokens').delete().eq('token', propio),
    new Promise<{ error: Error }>((pasar) =>
      setTimeout(pasar, LIMITE_MS, { error: new Error('sin respuesta') }),
    ),
  ])
  if (error) console.warn('push: no se pudo desvincular el token', error.message)
}
