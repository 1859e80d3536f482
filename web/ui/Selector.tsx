import { Check, ChevronDown } from 'lucide-react'
import { Select } from 'radix-ui'
import { useState } from 'react'
import { useCampo } from '@/ui/Campo.tsx'
import { CerrarConAtras } from '@/ui/CerrarConAtras.tsx'
import { estiloEntrada } from '@/ui/Entrada.tsx'
import { unirClases } from '@/ui/unirClases.ts'

export interface OpcionDeSelector<Valor extends string> {
  readonly valor: Valor
  readonly etiqueta: string
  /** Shown as a dot before the choice in the list. */
  readonly color?: string
}

interface SelectorProps<Valor extends string> {
  readonly valor: Valor | undefined
  readonly onCambio: (valor: Valor) => void
  readonly opciones: readonly OpcionDeSelector<Valor>[]
  readonly placeholder?: string
  readonly disabled?: boolean
  readonly className?: string
  readonly 'aria-label'?: string
}

/** One choice out of a short list. */
export function Selector<Valor extends string>({
  valor,
  onCambio,
  opciones,
  placeholder,
  disabled,
  className,
  ...resto
}: SelectorProps<Valor>) {
  const [abierto, setAbierto] = useState(false)
  return (
    <Select.Root
      open={abierto}
      onOpenChange={setAbierto}
      value={valor ?? ''}
      onValueChange={(elegido) => {
        const opcion = opciones.find((candidata) => candidata.valor === elegido)
        if (opcion) onCambio(opcion.valor)
      }}
      disabled={disabled}
    >
      <Select.Trigger
        {...useCampo()}
        className={unirClases(
          estiloEntrada,
          'flex h-11 items-center justify-between gap-2 text-left data-[placeholder]:text-muted-foreground',
          className,
        )}
        {...resto}
      >
        {/* Without a width of its own a long choice cannot push the form beyond the edge of a phone. */}
        <span className="w-0 grow truncate">
          <Select.Value placeholder={placeholder} />
        </span>
        <ChevronDown className="size-4 shrink-0 text-muted-foreground" aria-hidden />
      </Select.Trigger>
      {abierto && <CerrarConAtras onAtras={() => setAbierto(false)} />}
      <Select.Portal>
        <Select.Content
          position="popper"
          sideOffset={6}
          className="z-60 max-h-(--radix-select-content-available-height) max-w-(--radix-select-content-available-width) min-w-(--radix-select-trigger-width) overflow-hidden rounded-xl border bg-popover text-popover-foreground shadow-lg"
        >
          <Select.Viewport className="p-1.5">
            {opciones.map((opcion) => (
              <Select.Item
                key={opcion.valor}
                value={opcion.valor}
                className="flex min-h-10 cursor-default items-center gap-3 rounded-md px-2.5 text-sm outline-none select-none pointer-coarse:min-h-11 data-[highlighted]:bg-accent"
              >
                {opcion.color && (
                  <span
                    aria-hidden
                    className="size-2.5 shrink-0 rounded-full"
                    style={{ backgroundColor: opcion.color }}
                  />
                )}
                <Select.ItemText>{opcion.etiqueta}</Select.ItemText>
                <Select.ItemIndicator className="ml-auto">
                  <Check className="size-4 text-enfasis" aria-hidden />
                </Select.ItemIndicator>
              </Select.Item>
            ))}
          </Select.Viewport>
        </Select.Content>
      </Select.Portal>
    </Select.Root>
  )
}
