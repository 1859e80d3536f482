import { soloCalles } from '@/core/texto/soloCalles.ts'

interface DireccionConReferencias {
  readonly address: string
  readonly cross_streets: string | null
  readonly notes: string | null
}

/** The address as an order carries it: with what leads the driver to the door. */
export function conReferencias({ address, cross_streets, notes }: DireccionConReferencias): string {
  return [address, cross_streets && `Entre ${soloCalles(cross_streets)}`, notes].filter(Boolean).join(' · ')
}
