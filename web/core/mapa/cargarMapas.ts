/** Where the pictures of the map come from, as `https://…/{z}/{x}/{y}.png`, and what their makers want named for it. */
const TESELAS = import.meta.env.VITE_MAPA_TESELAS ?? ''
const CREDITOS = import.meta.env.VITE_MAPA_CREDITOS ?? '© OpenStreetMap'

/** Whether there are pictures for maps. Without them every screen does without a map. */
export const mapsConfigurado = (): boolean => TESELAS !== ''

/** The code that draws maps; fails where there are none. */
export async function cargarMapas() {
  if (!mapsConfigurado()) throw new Error('Falta el ajuste VITE_MAPA_TESELAS')
  const { MapaDibujado } = await import('@/core/mapa/MapaDibujado.ts')
  return { abrir: (marco: HTMLElement) => new MapaDibujado(marco, { teselas: TESELAS, creditos: CREDITOS }) }
}
