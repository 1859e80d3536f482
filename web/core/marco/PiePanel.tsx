import { FirmaPlataforma } from '@/core/empresa/FirmaPlataforma.tsx'
import { useTenant } from '@/core/empresa/useTenant.ts'

/** The foot of the staff's screens. */
export function PiePanel() {
  const { company } = useTenant()
  return (
    <footer className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2 px-4 py-4 text-xs text-muted-foreground md:px-6">
      {company?.name && (
        <p>
          © {new Date().getFullYear()} {company.name}
        </p>
      )}
      <FirmaPlataforma white={false} />
    </footer>
  )
}
