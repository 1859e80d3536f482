import { useState } from 'react'
import { FormularioClave } from '@/core/marco/perfil/FormularioClave.tsx'
import { FormularioPerfil } from '@/core/marco/perfil/FormularioPerfil.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

interface DialogoPerfilProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
}

/** Both tabs share one place: a look at the other one loses nothing that was typed, and the dialog keeps its size. */
const panelQueSeQueda = 'col-start-1 row-start-2 data-[state=inactive]:invisible'

/** What a person may change about the own account. */
export function DialogoPerfil({ abierto, onCerrar }: DialogoPerfilProps) {
  const { user } = useAuth()
  const [porGuardar, setPorGuardar] = useState(false)
  return (
    <Dialogo abierto={abierto} onCambio={onCerrar} escrito={porGuardar} titulo="Mi Perfil">
      {user && (
        <Pestanas defaultValue="informacion" className="grid grid-cols-[minmax(0,1fr)]">
          <ListaPestanas>
            <Pestana value="informacion">Información</Pestana>
            <Pestana value="seguridad">Seguridad</Pestana>
          </ListaPestanas>
          <PanelPestana value="informacion" forceMount className={panelQueSeQueda}>
            <FormularioPerfil usuario={user.id} correo={user.email ?? ''} onPorGuardar={setPorGuardar} />
          </PanelPestana>
          <PanelPestana value="seguridad" forceMount className={panelQueSeQueda}>
            <FormularioClave correo={user.email ?? ''} />
          </PanelPestana>
        </Pestanas>
      )}
    </Dialogo>
  )
}
