/*
 * Reads the latest answer of the platform's audit log and shows it with a link from the entries to
 * their restaurants, or a loading sign until there is data.
 */
import { useLectura } from '@/core/backend/useLectura.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { ListaBitacora } from '@/platform/console/ListaBitacora.tsx'
import { llamarPlataforma } from '@/platform/console/llamarPlataforma.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

export function BitacoraPlataforma() {
  const { datos } = useLectura({
    clave: ['plataforma_auditoria'],
    // The request asks for 300 entries at most, and the page has no way to ask for further ones.
    leer: () => llamarPlataforma('plataforma_auditoria', { p_limit: 300 }),
    alFallar: mensajeDeError,
  })
  return (
    <>
      <PageHeader titulo="Bitácora" />
      {datos ? (
        <Tarjeta className="py-2">
          <ListaBitacora entradas={datos} conEmpresa />
        </Tarjeta>
      ) : (
        <Cargando />
      )}
    </>
  )
}
