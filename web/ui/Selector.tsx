/*
 * Wraps Radix's Select as a field whose value the parent owns; only whether the list is open is
 * kept here. A pick comes back from Radix as a string, is looked up in `opciones` and leaves
 * through `onCambio`. The list is put together from the options' `grupo`, and `Opcion` draws each
 * line.
 */
import { Check, ChevronDown, type LucideIcon } from 'lucide-react'
import { Select } from 'radix-ui'
import { useState } from 'react'
import { useCampo } from '@/ui/Campo.tsx'
import { estiloEntrada } from '@/ui/Entrada.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'

export interface OpcionDeSelector<Valor extends string> {
  /**
   * Has to be unique in the list: it is the React key, and the lookup of a pick stops at the first
   * match.
   */
  readonly valor: Valor
  readonly etiqueta: string
  /** Shown as a dot before the choice in the list. */
  readonly color?: string
  readonly icono?: LucideIcon
  /** The font family that the choice is written in. */
  readonly fuente?: string
  /** The heading under which it stands, together with those that follow and have the same. */
  readonly grupo?: string
}

interface SelectorProps<Valor extends string> {
  /**
   * While undefined, Radix is still given a string, so that it stays controlled and keeps no
   * choice of its own.
   */
  readonly valor: Valor | undefined
  readonly onCambio: (valor: Valor) => void
  readonly opciones: readonly OpcionDeSelector<Valor>[]
  readonly placeholder?: string
  readonly disabled?: boolean
  /** Called each time the list opens. */
  readonly onAbrir?: () => void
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
  onAbrir,
  className,
  ...resto
}: SelectorProps<Valor>) {
  // Not left to Radix, because `useCerrarConAtras` has to know whether the list is open and be
  // able to close it.
  const [abierto, setAbierto] = useState(false)
  useCerrarConAtras(() => setAbierto(false), abierto)
  return (
    <Select.Root
      open={abierto}
      onOpenChange={(abre) => {
        setAbierto(abre)
        if (abre) onAbrir?.()
      }}
      value={valor ?? ''}
      onValueChange={(elegido) => {
        // Radix knows only strings; the lookup gives back a `Valor`, and a string that no option
        // has changes nothing.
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
      <Select.Portal>
        <Select.Content
          position="popper"
          sideOffset={6}
          className="z-60 max-h-(--radix-select-content-available-height) max-w-(--radix-select-content-available-width) min-w-(--radix-select-trigger-width) overflow-hidden rounded-xl border bg-popover text-popover-foreground shadow-lg"
        >
          <Select.Viewport className="p-1.5">
            {[...new Set(opciones.map(({ grupo }) => grupo))].map((grupo) => {
              // The Set keeps groups in the order they first appear, and the filter gathers
              // members that stand apart: options of groups A, B, A give A with two choices, then
              // B with one.
              const lista = opciones
                .filter((opcion) => opcion.grupo === grupo)
                .map((opcion) => <Opcion key={opcion.valor} {...opcion} />)
              // Options without a group share one entry of the Set and come without a heading,
              // where the first of them stands.
              if (!grupo) return lista
              return (
                <Select.Group key={grupo}>
                  <Select.Label className="px-2.5 pt-3 pb-1 text-xs font-medium text-muted-foreground">
                    {grupo}
                  </Select.Label>
                  {lista}
                </Select.Group>
              )
            })}
          </Select.Viewport>
        </Select.Content>
      </Select.Portal>
    </Select.Root>
  )
}

/**
 * Radix repeats what is inside `ItemText` in the closed field, so the icon and the font show there
 * too; the dot and the check mark stand outside it and appear in the list alone.
 */
function Opcion({ valor, etiqueta, color, icono: Icono, fuente }: OpcionDeSelector<string>) {
  return (
    <Select.Item
      value={valor}
      className="flex min-h-10 cursor-default items-center gap-3 rounded-md px-2.5 text-sm outline-none select-none pointer-coarse:min-h-11 data-[highlighted]:bg-accent"
    >
      {color && (
        <span aria-hidden className="size-2.5 shrink-0 rounded-full" style={{ backgroundColor: color }} />
      )}
      <Select.ItemText>
        {Icono && <Icono aria-hidden className="mr-2 inline size-4" />}
        {fuente ? <span style={{ fontFamily: fuente }}>{etiqueta}</span> : etiqueta}
      </Select.ItemText>
      <Select.ItemIndicator className="ml-auto">
        <Check className="size-4 text-enfasis" aria-hidden />
      </Select.ItemIndicator>
    </Select.Item>
  )
}
