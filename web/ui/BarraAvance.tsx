import { unirClases } from '@/ui/unirClases.ts'

interface BarraAvanceProps {
  /** From 0 to 100; what lies beyond counts as the end it passes. */
  readonly valor: number
  /** Without a name it is decoration: the figure stands beside it. */
  readonly 'aria-label'?: string
  readonly color?: string
  readonly className?: string
}

/** How much of a whole there is. */
export function BarraAvance({ valor, color, className, ...resto }: BarraAvanceProps) {
  const lleno = Math.min(100, Math.max(0, valor || 0))
  return (
    <div
      {...(resto['aria-label']
        ? { role: 'progressbar', 'aria-valuenow': Math.round(lleno), ...resto }
        : { 'aria-hidden': true })}
      className={unirClases('h-2 overflow-hidden rounded-full bg-muted', className)}
    >
      <div
        className="h-full rounded-full bg-chart-1 transition-[width]"
        style={{ width: `${lleno}%`, background: color }}
      />
    </div>
  )
}
