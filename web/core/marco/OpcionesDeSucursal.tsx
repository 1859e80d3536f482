import { useBranch } from '@/core/sucursal/useBranch.ts'
import { MenuOpcion, MenuSeparador, MenuTitulo } from '@/ui/Menu.tsx'

/** The branches among which the person may change, as part of a menu. */
export function OpcionesDeSucursal() {
  const { branches, currentBranchId, setCurrentBranch } = useBranch()
  return (
    <>
      <MenuTitulo>Sucursal activa</MenuTitulo>
      <MenuSeparador />
      {branches.map(({ id, name }) => (
        <MenuOpcion key={id} elegida={id === currentBranchId} onSelect={() => setCurrentBranch(id)}>
          {name}
        </MenuOpcion>
      ))}
    </>
  )
}
