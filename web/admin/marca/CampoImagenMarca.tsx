/*
 * Joins the general picture field to the upload of brand pictures. A chosen file is uploaded under
 * the restaurant's id and `tipo`, and what the upload yields goes to `onCambio` like any other
 * edit of the form.
 */
import { useTenant } from '@/core/empresa/useTenant.ts'
import { CampoImagen } from '@/core/imagenes/CampoImagen.tsx'
import { useSubirImagen } from '@/core/imagenes/useSubirImagen.ts'
import { subirImagenMarca } from '@/core/marca/subirImagenMarca.ts'

interface CampoImagenMarcaProps {
  readonly etiqueta: string
  readonly ayuda: string
  readonly tipo: 'logo' | 'logo-claro' | 'ticket' | 'favicon'
  /**
   * Empty means no picture: it is shown as null, and removing one sends '' back.
   */
  readonly valor: string
  readonly onCambio: (valor: string) => void
  /** The picture is made for dark places. */
  readonly fondoOscuro?: boolean
}

/** One of the restaurant's pictures. It is stored at once, and used once the form is saved. */
export function CampoImagenMarca({
  etiqueta,
  ayuda,
  tipo,
  valor,
  onCambio,
  fondoOscuro,
}: CampoImagenMarcaProps) {
  const { company } = useTenant()
  // The '' in place of an id is not reached, since `onElegir` below starts nothing while `company`
  // is null.
  const { subiendo, elegir } = useSubirImagen({
    subir: (archivo) => subirImagenMarca(company?.id ?? '', tipo, archivo),
    alSubir: onCambio,
  })
  return (
    <CampoImagen
      etiqueta={etiqueta}
      ayuda={ayuda}
      valor={valor || null}
      logo={fondoOscuro ? 'oscuro' : 'claro'}
      accept="image/png,image/jpeg,image/webp,image/svg+xml,image/x-icon,.ico"
      ocupado={subiendo && 'Subiendo…'}
      onElegir={(archivo) => company && void elegir(archivo)}
      onQuitar={() => onCambio('')}
    />
  )
}
