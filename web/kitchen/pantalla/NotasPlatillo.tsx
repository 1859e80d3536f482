import { agruparRollos } from '@/kitchen/pantalla/agruparRollos.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface NotasPlatilloProps {
  readonly nota: string
  readonly cantidad: number
  readonly tachado: boolean
}

/** How somebody wants a dish. It is what gets forgotten, so it shows as clearly as the dish. */
export function NotasPlatillo({ nota, cantidad, tachado }: NotasPlatilloProps) {
  const { grupos, extras } = agruparRollos(nota)
  const clases = unirClases(
    'block text-lg/snug font-semibold break-words text-warning',
    tachado && 'line-through',
  )
  if (grupos.length < 2) return <span className={clases}>{nota}</span>
  return (
    <span className={clases}>
      {cantidad > 1 && <span className="block">Cada una lleva:</span>}
      {grupos.map(({ nombre, rollos }, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a group may come twice, and the list never changes its order
        <span key={i} className="block">
          <span className="mt-1 block text-sm font-bold tracking-wide text-muted-foreground uppercase">
            {nombre}
          </span>
          {rollos.map((rollo) => (
            <span key={rollo.nombre} className="block">
              {rollo.cantidad} {rollo.nombre}
            </span>
          ))}
        </span>
      ))}
      {extras.length > 0 && (
        <span className="mt-1 block border-t pt-1">
          {extras.map((extra, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: as above
            <span key={i} className="block">
              {extra}
            </span>
          ))}
        </span>
      )}
    </span>
  )
}
