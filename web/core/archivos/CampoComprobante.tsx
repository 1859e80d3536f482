import { Camera, X } from 'lucide-react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { reducirImagen } from '@/core/imagenes/reducirImagen.ts'
import { esHeic, tipoArchivo } from '@/core/imagenes/tipoDeImagen.ts'
import { useVistaDeImagen } from '@/core/imagenes/useVistaDeImagen.ts'
import { avisar } from '@/ui/avisos.tsx'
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
  // Stored as it is, a phone's HEIC photo or a document would show a broken picture for good.
  async function elegir(foto: File): Promise<void> {
    const tipo = tipoArchivo(foto)
    if (/pdf|text|zip|document/.test(tipo))
      return avisar.error('Elige una foto del comprobante, no un documento.')
    if (!esHeic(tipo)) return onCambio(foto)
    try {
      onCambio(await reducirImagen(foto))
    } catch (causa) {
      avisar.error(mensajeDeError(causa))
    }
  }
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
          onElegir={([foto]) => void elegir(foto)}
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
