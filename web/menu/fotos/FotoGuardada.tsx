import { ImageOff } from 'lucide-react'
import { Foto } from '@/core/imagenes/Foto.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface FotoGuardadaProps {
  readonly url: string | null
  /** Pixels of its longer side. */
  readonly medida: number
  readonly alt: string
  readonly className?: string
}

/** A picture of the menu. Where none can be shown, its place says so. */
export function FotoGuardada({ className, ...foto }: FotoGuardadaProps) {
  return (
    <Foto
      {...foto}
      className={unirClases('bg-muted object-cover', className)}
      repuesto={
        <span
          role="img"
          aria-label="Sin foto"
          className={unirClases('grid place-items-center bg-muted text-muted-foreground', className)}
        >
          <ImageOff aria-hidden className="size-1/3 max-w-10" strokeWidth={1.75} />
        </span>
      }
    />
  )
}
