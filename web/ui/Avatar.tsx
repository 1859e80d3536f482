import { Avatar as Primitivo } from 'radix-ui'
import { unirClases } from '@/ui/unirClases.ts'

interface AvatarProps {
  readonly nombre: string
  readonly imagen?: string | null
  readonly className?: string
}

/** A person's photo, or the initials until it has loaded or when there is none. */
export function Avatar({ nombre, imagen, className }: AvatarProps) {
  return (
    <Primitivo.Root
      className={unirClases(
        'inline-grid size-9 shrink-0 place-items-center overflow-hidden rounded-full bg-primary text-sm font-semibold text-primary-foreground select-none',
        className,
      )}
    >
      {imagen && <Primitivo.Image src={imagen} alt="" className="size-full object-cover" />}
      <Primitivo.Fallback>{iniciales(nombre)}</Primitivo.Fallback>
    </Primitivo.Root>
  )
}

export function iniciales(nombre: string): string {
  const palabras = nombre.trim().split(/\s+/).filter(Boolean)
  const letras = [palabras[0], palabras.length > 1 ? palabras.at(-1) : undefined]
  return letras
    .map((palabra) => [...(palabra ?? '')][0] ?? '')
    .join('')
    .toUpperCase()
}
