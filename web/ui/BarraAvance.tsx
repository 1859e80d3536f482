import { unirClases } from '@/ui/unirClases.ts'

interface BarraAvanceProps {
  /** From 0 to 100; less counts as 0, more as 100. */
  readonly valor: number
  /** What the bar shows. Left out where the figure stands beside it, and the bar is mere decoration. */
  readonly 'aria-label'?: string
  /** What a screen reader says in place of the percentage. */
  readonly 'aria-valuetext'?: string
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
      className={unirClases('h-2 overflow-hidden rounded-full bg-muted forced-color-adjust-none', className)}
    >
      <div
        className="h-full rounded-full bg-chart-1 transition-[width]"
        style={{ width: `${lleno}%`, background: color }}
      />
    </div>
  )
}
