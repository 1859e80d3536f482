/*
 * Lets somebody choose, change or remove the photo of a product, and shows the current one. The
 * photo itself belongs to the caller: each choice goes out through `onCambio` and comes back as
 * `foto`. A stored photo is shown by its own address, while a chosen file first gets a temporary
 * one from `useVista`.
 */
import { ImagePlus, Trash2 } from 'lucide-react'
import { type ChangeEvent, useEffect, useRef, useState } from 'react'
import type { FormaProducto } from '@/menu/editor/FormaProducto.ts'
import { FotoGuardada } from '@/menu/fotos/FotoGuardada.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'

interface CampoFotoProps {
  readonly foto: FormaProducto['foto']
  readonly onCambio: (foto: FormaProducto['foto']) => void
}

export function CampoFoto({ foto, onCambio }: CampoFotoProps) {
  const selector = useRef<HTMLInputElement>(null)
  const vista = useVista(foto)
  // The file input is hidden, so both visible buttons open its dialog through the ref.
  const elegir = () => selector.current?.click()

  function alElegir({ target }: ChangeEvent<HTMLInputElement>): void {
    // Taken out before the reset below, because emptying the input empties its file list too.
    const archivo = target.files?.[0]
    // Chosen again after it was removed, the same file must count as a new choice.
    target.value = ''
    // Without a file the photo stays as it is; only the remove button sends null.
    if (archivo) onCambio(archivo)
  }

  return (
    <div>
      <input
        ref={selector}
        type="file"
        accept="image/*"
        aria-label="Foto del producto"
        onChange={alElegir}
        hidden
      />
      {vista ? (
        <div className="relative flex items-center gap-3">
          <FotoGuardada
            url={vista}
            medida={640}
            alt="Foto del producto"
            className="aspect-square rounded-xl border max-sm:w-24 sm:w-full"
          />
          <div className="flex gap-2 sm:absolute sm:inset-x-2 sm:bottom-2 sm:justify-between">
            <Button variant="outline" onClick={elegir}>
              Cambiar
            </Button>
            <BotonIcono
              icono={Trash2}
              variant="outline"
              etiqueta="Quitar foto"
              onClick={() => onCambio(null)}
            />
          </div>
        </div>
      ) : (
        <button
          type="button"
          onClick={elegir}
          className="grid aspect-square w-full place-content-center justify-items-center gap-2 rounded-xl border-2 border-dashed border-input/60 text-sm font-medium text-muted-foreground hover:bg-accent hover:text-foreground max-sm:aspect-[3/1]"
        >
          <ImagePlus aria-hidden className="size-7" strokeWidth={1.5} />
          Agregar foto
        </button>
      )}
    </div>
  )
}

/** An address under which the picture can be shown. */
function useVista(foto: FormaProducto['foto']): string | null {
  const [delArchivo, setDelArchivo] = useState<string | null>(null)
  useEffect(() => {
    if (!(foto instanceof File)) return
    const direccion = URL.createObjectURL(foto)
    setDelArchivo(direccion)
    // Runs when the photo changes or the field goes away. The browser keeps the file's data
    // reachable until its address is revoked, and the state is cleared so that a dead address is
    // not shown.
    return () => {
      URL.revokeObjectURL(direccion)
      setDelArchivo(null)
    }
  }, [foto])
  // For a new file this is null until the effect has run.
  return typeof foto === 'string' ? foto : delArchivo
}
