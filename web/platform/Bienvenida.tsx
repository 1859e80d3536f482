/*
 * Reads how far a restaurant has come with its setup and chooses a view from the outcome: the
 * assistant for an administrator, a notice for others, a loading page, or an error with a retry.
 * leerEstado throws on a backend error and on an empty answer alike, so both lead to that error
 * view.
 */
import { Link, useNavigate } from 'react-router'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { AsistenteOnboarding } from '@/platform/onboarding/AsistenteOnboarding.tsx'
import type { EstadoOnboarding } from '@/platform/onboarding/EstadoOnboarding.ts'
import { posponerPrimerosPasos } from '@/platform/onboarding/posponerPrimerosPasos.ts'
import { Button } from '@/ui/Button.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

/** Takes the administrator of a new restaurant through its first steps, up to the first order. */
export default function Bienvenida() {
  useTitulo('Primeros pasos')
  const { companyId } = useAuth()
  const navigate = useNavigate()
  const { datos, falla, cargar } = useLectura({
    clave: ['primeros-pasos', companyId],
    leer: leerEstado,
    insiste: false,
  })

  // Without a companyId nothing is postponed, but the way to the panel stays open. Replacing the
  // history entry keeps the back button from returning here.
  function omitir() {
    if (companyId) posponerPrimerosPasos(companyId)
    navigate('/pos/dashboard', { replace: true })
  }

  // Data is looked at before the failure, so it wins where both are present.
  if (datos) return datos.es_admin ? <AsistenteOnboarding inicial={datos} /> : <SoloAdmin />
  // Neither data nor a failure yet means that the reading is still under way.
  if (!falla) return <PaginaCargando />
  return (
    <main className="mx-auto grid min-h-dvh max-w-sm content-center gap-6 p-6 text-center">
      <div role="alert" className="grid gap-2">
        <h1 className="text-xl font-semibold text-balance">No pudimos cargar tu información</h1>
        <p className="text-pretty text-muted-foreground">Revisa tu conexión a internet e intenta de nuevo.</p>
      </div>
      <div className="grid gap-2">
        <Button onClick={() => void cargar()}>Reintentar</Button>
        <Button variant="outline" onClick={omitir}>
          Ir al panel
        </Button>
      </div>
    </main>
  )
}

function SoloAdmin() {
  return (
    <main className="mx-auto grid min-h-dvh max-w-sm content-center justify-items-center gap-6 p-6 text-center">
      <p className="text-pretty">Solo el administrador del restaurante puede usar el asistente.</p>
      <Button asChild variant="outline">
        <Link to="/pos">Volver</Link>
      </Button>
    </main>
  )
}

async function leerEstado(): Promise<EstadoOnboarding> {
  // Without throwOnError the client would hand an error back beside data, and it would be mistaken
  // for an account without a restaurant.
  const { data } = await clienteBackend.rpc('onboarding_estado').abortSignal(limiteDeEspera()).throwOnError()
  if (!data) throw new Error('Esta cuenta no tiene restaurante')
  return conForma<EstadoOnboarding>(data)
}
