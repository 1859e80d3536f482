import type { BorradorIA, ResultadoIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { archivosHeic } from '@/builder/ia/revision/publicarFotos.ts'
import type { FotoBorrador } from '@/builder/secciones/FotoBorrador.ts'

/** The photos that a section can show: those that the generator has looked at, by what is on them, and the other ones. */
export function fotosDeBorrador(
  borrador: BorradorIA,
  { imagenes = [] }: Partial<ResultadoIA>,
  urls: Readonly<Record<string, string>>,
): readonly FotoBorrador[] {
  const heic = archivosHeic(borrador)
  const vistas = new Set(imagenes.map(({ archivo }) => archivo))
  const nombres = new Map<string, string>()
  for (const { archivo, uso, alt } of imagenes) {
    if (archivo && uso !== 'logo' && uso !== 'descartar' && !nombres.has(archivo))
      nombres.set(archivo, alt || 'Foto')
  }
  for (const { ruta, tipo, nombre } of borrador.archivos) {
    if (tipo === 'foto' && !vistas.has(ruta)) nombres.set(ruta, nombre)
  }
  return [...nombres]
    .filter(([ruta]) => !heic.has(ruta))
    .map(([ruta, nombre]) => ({ ruta, nombre, url: urls[ruta] ?? null }))
}
