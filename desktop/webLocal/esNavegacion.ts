/** Whether somebody goes to this page, rather than a page loading a part of itself. */
export function esNavegacion({ headers }: Request, camino: string): boolean {
  const modo = headers.get('sec-fetch-mode')
  if (modo !== null) return modo === 'navigate'
  const ultimo = camino.slice(camino.lastIndexOf('/') + 1)
  return (headers.get('accept') ?? '').includes('text/html') && !ultimo.includes('.')
}
