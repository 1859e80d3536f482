/**
 * Draws an outlined bubble and a filled handset in the surrounding text's colour, hidden from
 * screen readers, so the text beside it has to name the link.
 */
export function GlifoWhatsApp() {
  return (
    <svg viewBox="0 0 24 24" fill="none" stroke="currentColor" strokeWidth={1.8} aria-hidden>
      <path strokeLinecap="round" strokeLinejoin="round" d="M7.6 20.1a9.2 9.2 0 1 0-3.7-3.7L2.5 21.5z" />
      <path
        fill="currentColor"
        stroke="none"
        d="M8.9 7.2c-.7.2-1.4 1-1.4 2 0 3 3.8 7.3 7.3 7.3 1 0 1.9-.7 2-1.6l.1-.9-2.5-1.3-1 1.1c-1.3-.6-2.4-1.7-3-3l1-.9-1.1-2.6z"
      />
    </svg>
  )
}
