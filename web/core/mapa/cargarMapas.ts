/** Where the pictures of the map come from, as `https://…/{z}/{x}/{y}.png`, and what their makers want named for it. */
const TESELAS = import.meta.env.VITE_MAPA_TESELAS ?? ''
const CREDITOS = import.meta.env.VITE_MAPA_CREDITOS ?? '© OpenStreetMap'

/** Whether maps show streets. Without pictures their ground is plain, and tells distances alone. */
export const hayCalles = (): boolean => TESELAS !== ''

/** The code that draws maps. */
export async function cargarMapas() {
  const { MapaDibujado } = await import('@/core/mapa/MapaDibujado.ts')
  return { abrir: (marco: HTMLElement) => new MapaDibujado(marco, { teselas: TESELAS, creditos: CREDITOS }) }
}
