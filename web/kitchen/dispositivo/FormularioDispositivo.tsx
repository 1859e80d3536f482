import { ChefHat } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { CredencialCocina } from '@/kitchen/dispositivo/CredencialCocina.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface FormularioDispositivoProps {
  readonly company: string
  readonly conectando: boolean
  readonly error: string | null
  readonly conectar: (credencial: CredencialCocina) => Promise<void>
}

/** Sets a tablet up for its kitchen. */
export function FormularioDispositivo({ company, conectando, error, conectar }: FormularioDispositivoProps) {
  const [codigo, setCodigo] = useState('')
  const [elegida, setElegida] = useState<string>()
  const { datos: sucursales = [] } = useLectura({
    clave: ['cocina-sucursales', company],
    leer: () => leerSucursales(company),
  })
  // The tablets' link names their branch. Connected to another one, a tablet opens with no PIN.
  const nombrada = useSearchParams()[0].get('branch')
  const suya =
    sucursales.length === 1
      ? sucursales[0]
      : sucursales.find(({ id, slug }) => [id, slug].includes(nombrada ?? ''))
  const branch = elegida ?? suya?.id

  function enviar(evento: FormEvent) {
    evento.preventDefault()
    if (branch) void conectar({ company, branch, codigo: codigo.trim() })
  }

  return (
    <main className="grid min-h-dvh place-items-center p-5">
      <form onSubmit={enviar} className="grid w-full max-w-sm gap-5">
        <div className="text-center">
          <ChefHat aria-hidden className="mx-auto mb-3 size-12 text-enfasis" strokeWidth={1.5} />
          <h1 className="text-2xl font-semibold">Pantalla de Cocina</h1>
          <p className="mt-2 text-pretty text-muted-foreground">
            Elige la sucursal e ingresa su <b className="text-foreground">código de cocina</b> una sola vez
            para configurar este dispositivo.
          </p>
        </div>
        {sucursales.length > 1 && (
          <Campo etiqueta="Sucursal">
            <Selector
              valor={branch}
              onCambio={setElegida}
              placeholder="Sucursal…"
              opciones={sucursales.map(({ id, name }) => ({ valor: id, etiqueta: name }))}
              className="h-14 text-lg sm:text-lg"
            />
          </Campo>
        )}
        <Campo etiqueta="Código" error={error ?? undefined}>
          <Entrada
            autoFocus
            type="password"
            inputMode="numeric"
            autoComplete="off"
            placeholder="código de cocina"
            value={codigo}
            onChange={(evento) => setCodigo(evento.target.value)}
            className="h-14 text-lg sm:text-lg"
          />
        </Campo>
        <Button
          type="submit"
          ocupado={conectando}
          disabled={!codigo.trim() || !branch}
          className="h-14 text-lg"
        >
          Conectar cocina
        </Button>
        <p className="text-center text-sm text-pretty text-muted-foreground">
          Después de esto, la cocina abre sola — solo usarás el PIN de estación.
        </p>
      </form>
    </main>
  )
}

async function leerSucursales(company: string) {
  const { data } = await clienteBackend
    .from('branches')
    .select('id, name, slug')
    .eq('company_id', company)
    .eq('is_active', true)
    .order('display_order')
    .order('name')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data
}
