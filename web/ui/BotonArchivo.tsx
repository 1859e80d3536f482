import { type ComponentProps, useRef } from 'react'
import { Button, type ButtonProps } from '@/ui/Button.tsx'

interface BotonArchivoProps
  extends Omit<ButtonProps, 'onClick' | 'asChild' | 'type'>,
    Pick<ComponentProps<'input'>, 'accept' | 'multiple' | 'capture'> {
  /** What the files are: "Foto del producto". */
  readonly nombre: string
  /** The id of the file field behind the button, for a label that opens the files too. */
  readonly idArchivo?: string
  /** At least one. */
  readonly onElegir: (archivos: [File, ...File[]]) => void
}

/** Opens the device's files; on a phone, with `capture="environment"`, its camera. */
export function BotonArchivo({
  nombre,
  idArchivo,
  onElegir,
  accept,
  multiple,
  capture,
  ...boton
}: BotonArchivoProps) {
  const selector = useRef<HTMLInputElement>(null)
  return (
    <>
      <input
        ref={selector}
        id={idArchivo}
        type="file"
        aria-label={nombre}
        accept={accept}
        multiple={multiple}
        capture={capture}
        disabled={boton.disabled || boton.ocupado}
        hidden
        onChange={({ target }) => {
          const [primero, ...otros] = target.files ?? []
          // Emptied, so that the same file counts as a new choice when it is chosen again after it was removed.
          target.value = ''
          if (primero) onElegir([primero, ...otros])
        }}
      />
      <Button {...boton} onClick={() => selector.current?.click()} />
    </>
  )
}
