import { useBranch } from '@/core/sucursal/useBranch.ts'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'

/** In place of a branch's books. Nobody has to choose one that is still being read. */
export function SinSucursal() {
  const { loading } = useBranch()
  return loading ? <EsqueletoLista /> : <p className="text-muted-foreground">Elige una sucursal.</p>
}
