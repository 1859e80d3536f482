/*
 * Asks which restaurant the person wants and, once the backend confirms one, stores its slug and
 * loads the app again from the root. The typed text goes through `normalizarTenant`, then
 * `resolve_company`, then `normalizarEmpresa`. Whatever fails on the way ends as a message at the
 * field, with the typed text kept for another try.
 */
import { type SubmitEvent, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { normalizarTenant } from '@/core/direccion/normalizarTenant.ts'
import { guardarTenantNativo, leerTenantNativo } from '@/core/direccion/tenantNativo.ts'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'
import { normalizarEmpresa } from '@/core/empresa/proveedor/normalizarEmpresa.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

const NO_ENCONTRADO = 'No encontramos ese restaurante. Revisa la dirección.'

/** The phone app's first question: a shell has no address that names a restaurant. */
export function ElegirRestaurante() {
  // Declared before the error state, whose first value depends on whether a stored restaurant was
  // found here.
  const [direccion, setDireccion] = useState(() => leerTenantNativo() ?? '')
  // The restaurant chosen before led back to this question, so it no longer exists.
  const [error, setError] = useState(() => (direccion ? NO_ENCONTRADO : null))
  const [buscando, setBuscando] = useState(false)

  async function buscar(evento: SubmitEvent) {
    evento.preventDefault()
    const tenant = normalizarTenant(direccion)
    // Returns before the busy state is set, so the button stays ready.
    if (!tenant) return setError('Escribe el nombre o la dirección del restaurante.')
    setError(null)
    setBuscando(true)
    // A failed call comes back as `fallo` and is not thrown; it brings no restaurant, so it passes
    // on to the messages at the end.
    const { data, error: fallo } = await clienteBackend.rpc('resolve_company', { p_host: tenant })
    const empresa = normalizarEmpresa(data)
    if (empresa) {
      // Stored before the page is replaced, which discards this component's state. The slug is the
      // backend's, not the text as typed. The button stays busy until the page is gone.
      guardarTenantNativo(empresa.slug)
      return window.location.replace('/')
    }
    setBuscando(false)
    // Tells a call that failed from one that was answered without a restaurant.
    setError(fallo ? 'No hay conexión. Intenta de nuevo.' : NO_ENCONTRADO)
  }

  return (
    <MarcoMensaje>
      <form onSubmit={buscar} noValidate className="grid gap-5">
        <div>
          <h1 className="text-2xl font-semibold text-balance">¿De qué restaurante quieres pedir?</h1>
          <p className="mt-3 text-muted-foreground">
            Escribe su dirección, por ejemplo <strong>mirestaurante.{dominioRaiz()}</strong>, o abre el enlace
            que te compartió el restaurante.
          </p>
        </div>
        <Campo etiqueta="Dirección del restaurante" error={error}>
          <div className="relative">
            <Entrada
              value={direccion}
              onChange={(evento) => setDireccion(evento.target.value)}
              placeholder="mirestaurante"
              inputMode="url"
              autoCapitalize="none"
              autoCorrect="off"
              spellCheck={false}
              autoFocus
            />
            {!direccion.includes('.') && (
              <span
                aria-hidden
                className="pointer-events-none absolute inset-y-0 right-3 flex items-center text-sm text-muted-foreground"
              >
                .{dominioRaiz()}
              </span>
            )}
          </div>
        </Campo>
        <Button type="submit" size="lg" ocupado={buscando}>
          {buscando ? 'Buscando…' : 'Continuar'}
        </Button>
      </form>
    </MarcoMensaje>
  )
}
