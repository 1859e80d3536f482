import type { ComponentProps } from 'react'
import { useCampo } from '@/ui/Campo.tsx'
import { unirClases } from '@/ui/unirClases.ts'

export const estiloEntrada = `w-full rounded-lg border border-input bg-card px-3 text-base text-foreground
  transition-[border-color,box-shadow] placeholder:text-muted-foreground focus-visible:border-enfasis
  focus-visible:outline-1 focus-visible:outline-offset-0 disabled:opacity-60 aria-invalid:border-destructive sm:text-sm`

export function Entrada({ className, ...resto }: ComponentProps<'input'>) {
  return <input {...useCampo()} className={unirClases(estiloEntrada, 'h-11', className)} {...resto} />
}

export function AreaTexto({ className, ...resto }: ComponentProps<'textarea'>) {
  return (
    <textarea
      {...useCampo()}
      className={unirClases(estiloEntrada, 'min-h-24 py-2.5', className)}
      {...resto}
    />
  )
}
