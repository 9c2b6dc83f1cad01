// The stills that `draw` has taken of the demo's snapshots.
        .section .rodata
        .globl  ShowThumbnailBegin
        .globl  ShowThumbnailEnd
        .globl  StillThumbnailBegin
        .globl  StillThumbnailEnd
ShowThumbnailBegin:
        .incbin SHOW
ShowThumbnailEnd:
StillThumbnailBegin:
        .incbin STILL
StillThumbnailEnd:

        .section .note.GNU-stack, "", @progbits
