import { LineaDerechos } from '@/core/empresa/LineaDerechos.tsx'

/** The foot of the staff's screens. */
export function PiePanel() {
  return (
    <LineaDerechos enOscuro={false} className="justify-between px-4 py-4 text-muted-foreground md:px-6" />
  )
}
