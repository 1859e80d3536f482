import { Camera, X } from 'lucide-react'
import { useVistaDeImagen } from '@/core/imagenes/useVistaDeImagen.ts'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'

interface CampoComprobanteProps {
  readonly titulo?: string
  /** A photo that is not stored yet, or the signed link of the stored one. */
  readonly valor: File | string | null
  readonly onCambio: (foto: File | null) => void
  readonly className?: string
}

/** The photo of a receipt. On a phone it opens the camera. */
export function CampoComprobante({
  titulo = 'Evidencia Fotográfica',
  valor,
  onCambio,
  className,
}: CampoComprobanteProps) {
  const vista = useVistaDeImagen(valor)
  return (
    <fieldset className={className}>
      <legend className="mb-1.5 text-sm font-medium">{titulo}</legend>
      {vista ? (
        <div className="relative w-fit">
          <img src={vista} alt="Evidencia" className="max-h-48 rounded-lg border" />
          <BotonIcono
            icono={X}
            variant="destructive"
            etiqueta="Quitar la foto"
            onClick={() => onCambio(null)}
            className="absolute -top-3 -right-3 rounded-full"
          />
        </div>
      ) : (
        <BotonArchivo
          nombre={titulo}
          accept="image/*"
          capture="environment"
          onElegir={([foto]) => onCambio(foto)}
          variant="outline"
          className="w-full"
        >
          <Camera aria-hidden />
          Tomar/Subir Foto
        </BotonArchivo>
      )}
    </fieldset>
  )
}
