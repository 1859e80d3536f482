/** A new id, also where the page came over plain http and the browser makes no UUIDs. */
export function idAleatorio(): string {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID()
  const azar = Array.from({ length: 10 }, () => Math.floor(Math.random() * 36).toString(36)).join('')
  return `${Date.now().toString(36)}-${azar}`
}
