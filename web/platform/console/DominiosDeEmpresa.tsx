/*
 * Lists a restaurant's own domains and lets each be marked as verified or have that mark taken
 * away. A press sends the opposite of the present state, then waits for the record to be read
 * again through onCambio; the component keeps no copy of the domains.
 */
import { useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { fechaPlataforma } from '@/platform/console/fechaPlataforma.ts'
import { llamarPlataforma } from '@/platform/console/llamarPlataforma.ts'
import type { DominioDeEmpresa, FichaEmpresa } from '@/platform/console/RespuestasPlataforma.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'

interface DominiosDeEmpresaProps {
  readonly empresa: FichaEmpresa['empresa']
  readonly dominios: readonly DominioDeEmpresa[]
  /**
   * Has to settle only when the new record is there, since the buttons wait for it.
   */
  readonly onCambio: () => Promise<unknown>
}

/** A restaurant's own domains, and whether they count as its own. */
export function DominiosDeEmpresa({ empresa, dominios, onCambio }: DominiosDeEmpresaProps) {
  // The host being changed, or null. While it is set every button is disabled and the one of that
  // host shows as busy.
  const [enCurso, setEnCurso] = useState<string | null>(null)

  // The state shown decides what is sent: a domain with a verification date sends false, one
  // without sends true.
  async function verificar({ host, verificado }: DominioDeEmpresa) {
    setEnCurso(host)
    try {
      await llamarPlataforma('plataforma_verificar_dominio', {
        p_host: host,
        p_verificado: !verificado,
        // Another restaurant may have the same domain in its list.
        p_company: empresa.id,
      })
      avisar.exito('Listo')
      // Until it is read again the button would undo what it has just done.
      await onCambio()
    } catch (causa) {
      // A rejected reading from onCambio would land here too, after the notice of success.
      avisar.error(mensajeDeError(causa))
    }
    setEnCurso(null)
  }

  // Without domains of its own the restaurant is reached by its slug alone, and the text says so.
  if (dominios.length === 0) {
    return <p className="text-sm text-muted-foreground">Solo {empresa.slug} en el dominio de Tavrix.</p>
  }
  return (
    <ul className="divide-y text-sm">
      {dominios.map((dominio) => (
        <li key={dominio.host} className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 py-2.5">
          <div className="min-w-0 wrap-anywhere">
            <p className="font-medium">
              {dominio.host}
              {dominio.principal && ' · principal'}
            </p>
            <p className="text-muted-foreground">
              {dominio.verificado ? `verificado ${fechaPlataforma(dominio.verificado)}` : 'sin verificar'}
            </p>
          </div>
          <Button
            variant="outline"
            ocupado={enCurso === dominio.host}
            disabled={enCurso !== null}
            onClick={() => verificar(dominio)}
          >
            {dominio.verificado ? 'Quitar verificación' : 'Marcar verificado'}
          </Button>
        </li>
      ))}
    </ul>
  )
}
