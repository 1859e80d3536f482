/*
 * Turns the two colours of a restaurant's branding into a list of property and value pairs, where
 * one triplet feeds several properties. The list names the same properties on each call; a colour
 * that cannot be read yields null in its rows.
 */
import type { MarcaEmpresa } from '@/core/empresa/Empresa.ts'
import { hexAHsl } from '@/core/tema/color.ts'
import { colorTextoSobre } from '@/core/tema/contraste.ts'

/** The restaurant's colours as CSS properties; null where the client's own stay. */
export function coloresDeMarca({
  primary_color: primario,
  secondary_color: secundario,
}: MarcaEmpresa): (readonly [propiedad: string, valor: string | null])[] {
  const terna = hexAHsl(primario)
  const sobre = textoSobre(primario)
  return [
    ['--primary', terna],
    ['--ring', terna],
    ['--sidebar-primary', terna],
    ['--sidebar-ring', terna],
    ['--brand', terna],
    ['--chart-1', terna],
    ['--zen-bermellon-fondo', terna],
    ['--primary-foreground', sobre],
    ['--sidebar-primary-foreground', sobre],
    ['--brand-foreground', sobre],
    ['--shadow-brand', terna && `0 10px 30px -8px hsl(${terna} / 0.35)`],
    ['--slate', hexAHsl(secundario)],
    ['--chart-2', hexAHsl(secundario)],
    ['--slate-foreground', textoSobre(secundario)],
  ]
}

function textoSobre(color: string | undefined): string | null {
  // Checked first because `luminancia` takes an unreadable colour for black, which would give
  // white text to a background that is not set.
  return color && hexAHsl(color) ? hexAHsl(colorTextoSobre(color)) : null
}
