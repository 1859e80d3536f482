/*
 * Draws a small sample of the restaurant's site from values that may still be half typed. Both
 * colours are first made usable, then the text colour of the bar is worked out from its
 * background, and the logo is picked by that text colour. It has no state, so it follows the form
 * at each render.
 */
import { COLOR_PRINCIPAL_POR_OMISION, COLOR_SECUNDARIO_POR_OMISION } from '@/admin/marca/PerfilMarca.ts'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { colorTextoSobre } from '@/core/tema/contraste.ts'
import { esColor } from '@/ui/EntradaColor.tsx'

interface VistaPreviaMarcaProps {
  readonly nombre: string
  readonly logoUrl: string
  /** Stands in for the logo on a dark colour. */
  readonly logoClaroUrl: string
  /**
   * Paints the heading, both sample buttons and the square that stands in for a logo.
   */
  readonly principal: string
  readonly secundario: string
}

/** How the restaurant's name and colours look together. */
export function VistaPreviaMarca({
  nombre,
  logoUrl,
  logoClaroUrl,
  principal,
  secundario,
}: VistaPreviaMarcaProps) {
  // While "#4f4" is on its way to six digits, a text that is no colour falls back to the default,
  // so the contrast is worked out from a real one.
  const color = esColor(principal) ? principal : COLOR_PRINCIPAL_POR_OMISION
  const barra = esColor(secundario) ? secundario : COLOR_SECUNDARIO_POR_OMISION
  const textoDeBarra = colorTextoSobre(barra)
  // White text means a dark bar, which takes the light logo if there is one. Otherwise the normal
  // logo is used, and without either the '' becomes null below.
  const logo = (textoDeBarra === '#ffffff' && logoClaroUrl) || logoUrl
  return (
    <figure
      aria-label="Vista previa de la marca"
      className="overflow-hidden rounded-xl border bg-white @lg:col-span-2 text-sm text-neutral-900"
    >
      <div className="flex h-14 items-center gap-3 px-4" style={{ background: barra, color: textoDeBarra }}>
        <Foto
          url={logo || null}
          medida={160}
          className="h-9 max-w-28 object-contain"
          repuesto={<span className="size-7 rounded-md" style={{ background: color }} />}
        />
        <span className="truncate font-semibold">{nombre.trim() || 'Tu restaurante'}</span>
      </div>
      <div className="grid gap-3 p-4">
        <p className="text-lg font-semibold" style={{ color }}>
          Los favoritos de la casa
        </p>
        <div className="flex flex-wrap gap-2 font-medium">
          <span
            className="rounded-lg border border-transparent px-4 py-2"
            style={{ background: color, color: colorTextoSobre(color) }}
          >
            Ver el menú
          </span>
          <span className="rounded-lg border px-4 py-2" style={{ borderColor: color, color }}>
            Promociones
          </span>
        </div>
      </div>
    </figure>
  )
}
