import { FormularioClave } from '@/core/marco/perfil/FormularioClave.tsx'
import { FormularioPerfil } from '@/core/marco/perfil/FormularioPerfil.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

interface DialogoPerfilProps {
  readonly abierto: boolean
  readonly onCambio: (abierto: boolean) => void
}

/** What a person may change about the own account. */
export function DialogoPerfil({ abierto, onCambio }: DialogoPerfilProps) {
  const { user } = useAuth()
  return (
    <Dialogo abierto={abierto} onCambio={onCambio} titulo="Mi Perfil">
      {user && (
        <Pestanas defaultValue="informacion">
          <ListaPestanas>
            <Pestana value="informacion">Información</Pestana>
            <Pestana value="seguridad">Seguridad</Pestana>
          </ListaPestanas>
          <PanelPestana value="informacion">
            <FormularioPerfil usuario={user.id} correo={user.email ?? ''} />
          </PanelPestana>
          <PanelPestana value="seguridad">
            <FormularioClave correo={user.email ?? ''} />
          </PanelPestana>
        </Pestanas>
      )}
    </Dialogo>
  )
}
