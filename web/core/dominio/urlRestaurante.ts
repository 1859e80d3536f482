import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'

/** The public address of a restaurant; on a machine that serves the platform by itself, the one that it answers at. */
export function urlRestaurante(slug: string): string {
  const { protocol, hostname, port } = globalThis.location ?? {}
  if (protocol === 'http:' && /(^|\.)localhost$/.test(hostname)) {
    return `http://${slug}.localhost${port && `:${port}`}`
  }
  return `https://${slug}.${dominioRaiz()}`
}
