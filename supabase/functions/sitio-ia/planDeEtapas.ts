import type { ArchivoBorrador, EtapaIA, ParteMenuIA, PlanDeEtapas } from '../_comun/BorradorIA.ts'

const IMAGENES_POR_PARTE = 3
/** As many as the screen takes: each part is read for a minute or two. */
const ARCHIVOS_DE_MENU = 10
const MIME_PDF = 'application/pdf'

const etapaNueva = (): EtapaIA => ({ estado: 'pendiente', inicio: null, fin: null, error: null, intentos: 0 })

/** The stages of a run over these files. A menu is read in parts: one PDF each, or a few photos that lie together. */
export function planDeEtapas(archivos: readonly ArchivoBorrador[]): PlanDeEtapas {
  const grupos: string[][] = []
  let abierto: string[] | undefined
  for (const { ruta, mime } of archivos.filter(({ tipo }) => tipo === 'menu').slice(0, ARCHIVOS_DE_MENU)) {
    if (mime === MIME_PDF) {
      grupos.push([ruta])
      abierto = undefined
    } else if (abierto && abierto.length < IMAGENES_POR_PARTE) abierto.push(ruta)
    else {
      abierto = [ruta]
      grupos.push(abierto)
    }
  }
  const partes = grupos.map((rutas): ParteMenuIA => ({ ...etapaNueva(), archivos: rutas }))
  return { version: 1, analizar: etapaNueva(), menu: { partes }, redactar: etapaNueva() }
}
