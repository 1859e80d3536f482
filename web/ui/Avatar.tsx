import { Avatar as Primitivo } from 'radix-ui'
import { iniciales } from '@/ui/iniciales.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface AvatarProps {
  readonly nombre: string | null | undefined
  /** Gives the letters of a person without a name. */
  readonly correo?: string
  readonly imagen?: string | null
  readonly className?: string
}

/** A person's photo, or the initials until it has loaded or when there is none. */
export function Avatar({ nombre, correo, imagen, className }: AvatarProps) {
  return (
    <Primitivo.Root
      className={unirClases(
        'inline-grid size-9 shrink-0 place-items-center overflow-hidden rounded-full bg-primary text-[calc(var(--spacing)*3.5)] font-semibold text-primary-foreground inset-ring inset-ring-orilla select-none',
        className,
      )}
    >
      {imagen && <Primitivo.Image src={imagen} alt="" className="size-full object-cover" />}
      <Primitivo.Fallback aria-hidden>{iniciales(nombre, correo)}</Primitivo.Fallback>
    </Primitivo.Root>
  )
}
