# The logo of the About dialog is the program's icon.
AddAsset(Images/Trelvan.png COPY ${PACKED}/Icons/Program.png)
