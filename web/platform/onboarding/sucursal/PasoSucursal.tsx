/*
 * Reads the restaurant's first branch and decides what the step shows: the form, a notice that
 * there is no branch, a loading message, or a failure with a retry. The step's callbacks are
 * handed on to whichever screen appears, so the user can also move on without a form.
 */
import { Store } from 'lucide-react'
import { Link } from 'react-router'
import { useLectura } from '@/core/backend/useLectura.ts'
import type { ContactoEmpresa } from '@/core/empresa/Empresa.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import type { PantallaDePaso } from '@/platform/onboarding/PantallaDePaso.ts'
import { FormularioPrimeraSucursal } from '@/platform/onboarding/sucursal/FormularioPrimeraSucursal.tsx'
import { leerSucursalPorAbrir } from '@/platform/onboarding/sucursal/leerSucursalPorAbrir.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface PasoSucursalProps extends PantallaDePaso {
  readonly contact: ContactoEmpresa
}

/** The restaurant's first branch: where it is, when it takes orders from outside, and whether it brings them. */
export function PasoSucursal({ contact, ...paso }: PasoSucursalProps) {
  const { companyId } = useAuth()
  // Three results are told apart: datos is null when the restaurant has no branch, and neither
  // null nor a branch while nothing has been read. Hence the strict comparison with null below.
  const { datos, falla, cargar } = useLectura({
    clave: ['sucursal-por-abrir', companyId],
    leer: () => leerSucursalPorAbrir(companyId ?? ''),
    insiste: false,
  })
  // Looked at before the failure, so as long as there is data the form stays, together with what
  // is typed into it.
  if (datos) return <FormularioPrimeraSucursal {...paso} guardada={datos} contact={contact} />
  if (datos === null) return <SinSucursal {...paso} />
  // Neither data nor a failure means that the reading is still under way.
  if (!falla) return <Cargando>Cargando sucursal</Cargando>
  return (
    <div className="grid justify-items-center gap-5 py-10 text-center">
      <div role="alert" className="grid gap-1">
        <h2 className="text-lg font-semibold">No pudimos cargar tu sucursal</h2>
        <p className="text-pretty text-muted-foreground">
          Revisa tu conexión e intenta de nuevo, o salta este paso.
        </p>
      </div>
      <div className="flex gap-3">
        <Button variant="outline" onClick={paso.onSaltar}>
          Saltar
        </Button>
        <Button onClick={() => void cargar()}>Reintentar</Button>
      </div>
    </div>
  )
}

/** A form would have nowhere to put what is typed into it. */
function SinSucursal({ onListo }: PantallaDePaso) {
  // Nothing is written here; continuing reports the step as done, so a restaurant without branches
  // does not get stuck in it.
  return (
    <EstadoVacio
      icono={Store}
      titulo="Tu restaurante no tiene ninguna sucursal"
      texto={
        <>
          Para vender necesitas una. Ábrela en{' '}
          <Link to="/pos/sucursales" className="font-medium text-enfasis underline underline-offset-4">
            Sucursales
          </Link>
          .
        </>
      }
    >
      <Button onClick={() => void onListo()}>Continuar</Button>
    </EstadoVacio>
  )
}
