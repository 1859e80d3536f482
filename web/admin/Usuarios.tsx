import { Plus, Users } from 'lucide-react'
import { useState } from 'react'
import { CalendarioDescansos } from '@/admin/personal/CalendarioDescansos.tsx'
import type { Colaborador } from '@/admin/personal/Colaborador.ts'
import { DialogoUsuario } from '@/admin/personal/DialogoUsuario.tsx'
import { Equipo } from '@/admin/personal/Equipo.tsx'
import { type FormaUsuario, formaDe, USUARIO_NUEVO } from '@/admin/personal/FormaUsuario.ts'
import { leerColaboradores } from '@/admin/personal/leerColaboradores.ts'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useTabParam } from '@/core/navegacion/useTabParam.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { Button } from '@/ui/Button.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'

/** Who works here, in which role and branches, and who rests when. */
export default function Usuarios() {
  const [tab, setTab] = useTabParam('team')
  const { role } = useAuth()
  const { currentBranchId, loading } = useBranch()
  const {
    datos: colaboradores,
    falla,
    cargar,
  } = useLectura({
    clave: ['colaboradores'],
    leer: leerColaboradores,
  })
  // What was typed about somebody new stays until he is hired, also when the dialog is closed in between.
  const [nuevo, setNuevo] = useState(USUARIO_NUEVO)
  const [abierto, setAbierto] = useState<'nuevo' | Editado | null>(null)
  const cerrar = () => setAbierto(null)

  function abrirNuevo(): void {
    setNuevo({ ...nuevo, sucursales: currentBranchId ? [currentBranchId] : [] })
    setAbierto('nuevo')
  }

  return (
    <Layout>
      <PageHeader titulo="Colaboradores" icono={Users}>
        {role === 'admin' && tab === 'team' && (
          // He starts in the open branch, which is not known at once on a slow line.
          <Button disabled={loading} onClick={abrirNuevo}>
            <Plus aria-hidden />
            <span>
              Nuevo<span className="max-sm:sr-only"> Usuario</span>
            </span>
          </Button>
        )}
      </PageHeader>
      <Pestanas value={tab} onValueChange={setTab}>
        <ListaPestanas>
          <Pestana value="team">Equipo</Pestana>
          <Pestana value="rest-days">Descansos</Pestana>
        </ListaPestanas>
        <PanelPestana value="team" className="grid grid-cols-1 gap-4">
          <AvisoDeLectura falla={falla} />
          <Equipo
            colaboradores={colaboradores}
            onEditar={(colaborador) => setAbierto({ colaborador, forma: formaDe(colaborador) })}
            onCambio={cargar}
          />
        </PanelPestana>
        <PanelPestana value="rest-days">
          <CalendarioDescansos />
        </PanelPestana>
      </Pestanas>
      {abierto === 'nuevo' && (
        <DialogoUsuario
          colaborador={null}
          forma={nuevo}
          onForma={setNuevo}
          onCambio={cargar}
          onGuardado={() => {
            setNuevo(USUARIO_NUEVO)
            cerrar()
          }}
          onCerrar={cerrar}
        />
      )}
      {abierto && abierto !== 'nuevo' && (
        <DialogoUsuario
          {...abierto}
          onForma={(forma) => setAbierto({ ...abierto, forma })}
          onCambio={cargar}
          onGuardado={cerrar}
          onCerrar={cerrar}
        />
      )}
    </Layout>
  )
}

interface Editado {
  readonly colaborador: Colaborador
  readonly forma: FormaUsuario
}
