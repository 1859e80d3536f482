import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

/** Name under which the browser keeps a value, for all restaurants or for the current one alone. */
export function claveAlmacenamiento(nombre: string, porEmpresa = false): string {
  return porEmpresa ? `tavrix-${idEmpresaActual() ?? 'sin-empresa'}-${nombre}` : `tavrix-${nombre}`
}
