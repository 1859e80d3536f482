import { useBranch } from '@/core/sucursal/useBranch.ts'
import { MenuOpcion, MenuSeparador, MenuTitulo } from '@/ui/Menu.tsx'
import { puedePerderse } from '@/ui/usePreguntarAlSalir.ts'

/** The branches among which the person may change, as part of a menu. */
export function OpcionesDeSucursal() {
  const { branches, currentBranchId, setCurrentBranch } = useBranch()
  async function elegir(id: string): Promise<void> {
    // The screen begins anew for another branch.
    if (id !== currentBranchId && (await puedePerderse())) setCurrentBranch(id)
  }

  return (
    <>
      <MenuTitulo>Sucursal activa</MenuTitulo>
      <MenuSeparador />
      {branches.map(({ id, name, is_active }) => (
        <MenuOpcion key={id} elegida={id === currentBranchId} onSelect={() => void elegir(id)}>
          {name}
          {!is_active && ' (cerrada)'}
        </MenuOpcion>
      ))}
    </>
  )
}
